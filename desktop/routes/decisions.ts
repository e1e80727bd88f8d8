/*
 * Lets the user and assistants log decisions, search them and list them, while changing one is
 * kept for the user. Each request is first resolved to a profile, and the decision log does the
 * rest with that id. The routes themselves check the texts, bound the page size, and settle who
 * counts as the author.
 */
import { type Request, Router } from 'express';
import type { DecisionList } from '#shared/agents/agent-records.js';
import { toLine } from '#shared/texts/to-line.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../server/route-context.js';
import { createDecisionLog } from '../utils/agents/decisions/decision-log.js';
import { forUserOnly } from '../utils/system/http/for-user-only.js';
import { readGivenText } from '../utils/system/http/given-text.js';
import { Refusal } from '../utils/system/http/refusal.js';
import { resolveActiveProfileId } from '../utils/system/profiles/partnerships.js';

type DecisionContext = Pick<
  RouteContext,
  'settingsManager' | 'activeProfileId' | 'notebookManager' | 'projectIndexUtils' | 'recordChange' | 'clock'
>;

const DEFAULT_LISTED = 20;
const MAX_LISTED = 50;

export function createDecisionRoutes(context: DecisionContext) {
  const decisionLog = createDecisionLog(context);
  const router = Router();

  router.post('/decisions/log', async (req, res) => {
    const body = recordOf(req.body);
    // Checks in the order topic, choice, rationale and stops at the first that is missing, so the
    // error names just one. Blanks alone count as missing, but a text that passes is kept
    // untrimmed.
    const [topic, choice, rationale] = ['topic', 'choice', 'rationale'].map((name) => {
      const text = textOf(body[name]);
      if (!text.trim()) throw new Refusal(400, `Missing ${name}`);
      return text;
    }) as [string, string, string];
    // An actor on the request decides the source, whatever the body claims. Without one, the
    // body's source is reduced to a line, and an empty one means the user.
    const source = req.kestrelbayActor ? 'mcp-agent' : toLine(textOf(body.source)) || 'user';
    const logged = await decisionLog.log(resolveActiveProfileId(req, context), {
      topic,
      choice,
      rationale,
      alternatives: textOf(body.alternatives),
      context: textOf(body.context),
      projectId: textOf(body.projectId),
      source,
      recordedBy: describeRecorder(source),
    });
    res.json({ success: true, ...logged });
  });

  router.put('/decisions/:pageId', forUserOnly, async (req, res) => {
    const body = recordOf(req.body);
    // A field that was not sent is left out and so stays unchanged. One that was sent as null or
    // blank is refused, since it would wipe out part of the decision.
    const texts = ['choice', 'rationale'].flatMap((name) => {
      const text = readGivenText(body, name);
      if (text === undefined) return [];
      if (!text?.trim()) throw new Refusal(400, `${name} cannot be empty`);
      return [[name, text]];
    });
    if (texts.length === 0) throw new Refusal(400, 'choice or rationale is required');
    await decisionLog.change(
      resolveActiveProfileId(req, context),
      textOf(req.params.pageId),
      Object.fromEntries(texts),
    );
    res.json({ success: true });
  });

  router.get('/decisions/search', async (req, res) => {
    const question = textOf(req.query.q);
    if (!question) throw new Refusal(400, 'Missing q parameter');
    const profileId = resolveActiveProfileId(req, context);
    const decisions = await decisionLog.search(profileId, question, isWhole(req));
    res.json({ decisions, count: decisions.length } satisfies DecisionList);
  });

  router.get('/decisions/list', async (req, res) => {
    // An offset that is no number or is negative starts at the beginning: abc and -5 both become
    // 0.
    const { decisions, total } = await decisionLog.list(resolveActiveProfileId(req, context), {
      limit: readLimit(req),
      offset: Math.max(0, Number.parseInt(textOf(req.query.offset), 10) || 0),
      isWhole: isWhole(req),
    });
    res.json({ decisions, count: decisions.length, total } satisfies DecisionList);
  });

  return router;
}

/** People read a decision to its end. For an assistant, the beginning tells whether to read its page. */
function isWhole({ query }: Request): boolean {
  return query.whole === 'true';
}

function readLimit({ query }: Request): number {
  // A limit of 200 is cut to 50. For 0, -3 or no number at all, the comparison with 0 fails and 20
  // is used.
  const limit = Number.parseInt(textOf(query.limit), 10);
  return limit > 0 ? Math.min(limit, MAX_LISTED) : DEFAULT_LISTED;
}

/** For the note that an AI wrote the page; none where the user did. */
function describeRecorder(source: string): string | undefined {
  if (source === 'user') return undefined;
  if (source === 'mcp-agent') return 'AI agent (logged via MCP bridge)';
  if (source === 'auto-extracted') return 'AI agent (auto-extracted from a transcript)';
  // A source without wording of its own is named as it stands: import gives AI agent (source:
  // import).
  return `AI agent (source: ${source})`;
}

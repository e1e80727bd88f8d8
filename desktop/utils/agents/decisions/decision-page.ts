import { blankCode } from '#shared/texts/split-at-code.js';
import { toLine } from '#shared/texts/to-line.js';
import { localDay } from '#shared/values/local-day.js';
import { randomLetters } from '#shared/values/random-id.js';
import type { NotebookPage } from '../../knowledge/notebook/notebook-types.js';
import { toPageText } from '../../knowledge/notebook/page-text.js';

export type Decision = {
  topic: string;
  choice: string;
  rationale: string;
  alternatives?: string;
  context?: string;
  projectId?: string;
  /** Who logged it, such as `user` or `mcp-agent`. */
  source: string;
  /** For the note that an AI wrote this; missing where the user did. */
  recordedBy?: string;
};

/** In the order of the page. */
const HEADINGS = ['Choice', 'Rationale', 'Alternatives Considered', 'Context'];
const PAGE_LEVEL = 2;

/** Decisions are pages of this domain of the notebook. */
export const DECISIONS_DOMAIN = 'Decisions';

/** A decision as a page of the notebook. The log finds its entries again by the lines at the top. */
export function writeDecisionPage(decision: Decision, nowMs: number) {
  const { choice, rationale, alternatives, context, recordedBy } = decision;
  const topic = toLine(decision.topic);
  const projectId = toLine(decision.projectId ?? '');
  const source = toLine(decision.source);
  const decisionId = `dec_${nowMs.toString(36)}_${randomLetters(4)}`;
  const timestamp = new Date(nowMs).toISOString();
  const content = [
    '---',
    `decisionId: ${decisionId}`,
    `topic: ${topic}`,
    ...(projectId ? [`projectId: ${projectId}`] : []),
    `timestamp: ${timestamp}`,
    `source: ${source}`,
    '---',
    '',
    `# Decision: ${topic}`,
    '',
    ...(recordedBy
      ? [
          `> _**AI-logged decision** — recorded by an ${toLine(recordedBy)}. The choice and rationale below reflect the AI's reasoning, not yours. Edit or delete freely if you disagree._`,
          '',
        ]
      : []),
    '## Choice',
    toSection(choice),
    '',
    '## Rationale',
    toSection(rationale),
    ...(alternatives ? ['', '## Alternatives Considered', toSection(alternatives)] : []),
    ...(context ? ['', '## Context', toSection(context)] : []),
  ].join('\n');
  const title = `Decision: ${topic} (${localDay(nowMs)})`;
  return { decisionId, topic, timestamp, title, content };
}

/** Ends before the next field: the search for all five would take minutes where a page repeats the first. */
const VALUE = '(?:(?!\\b(?:decisionId|projectId|timestamp): ).)*';
const FIELDS = new RegExp(
  `^.*?(decisionId: \\S+) (topic: ${VALUE})(?: (projectId: ${VALUE}))? (timestamp: \\S+) (source: \\S+)`,
  'm',
);

export type LoggedDecision = Awaited<ReturnType<typeof readDecisionPage>>;

/** What a page of the log says. Parts that it lacks are null: it may have been written by hand. */
export async function readDecisionPage({ id, title, content, createdAt }: NotebookPage) {
  const text = await toPageText(content);
  const lines = (text === content ? text : restoreLines(text)).split(/\r?\n/);
  const prose = withoutCode(lines);
  // What was decided may name a `projectId:`, too.
  const top = lines.slice(0, findSection(prose, 'Choice')?.start);
  const field = (name: string) => {
    const line = top.find((line) => line.startsWith(`${name}:`));
    return line?.slice(name.length + 1).trim() || null;
  };
  const section = (heading: string) => {
    const place = findSection(prose, heading);
    return place && lines.slice(place.start, place.end).join('\n').trim();
  };
  return {
    decisionId: field('decisionId'),
    topic: field('topic') || title || null,
    choice: section('Choice'),
    rationale: section('Rationale'),
    projectId: field('projectId'),
    source: field('source'),
    timestamp: field('timestamp') || createdAt || null,
    pageId: id,
  };
}

/** The lines below a heading of the page, up to its next one: the texts may have headings of their own. */
function findSection(prose: string[], heading: string): { start: number; end: number } | null {
  const start = prose.findIndex((line) => isHeading(line, [heading])) + 1;
  if (start === 0) return null;
  const later = HEADINGS.slice(HEADINGS.indexOf(heading) + 1);
  const next = prose.findIndex((line, number) => number >= start && isHeading(line, later));
  return { start, end: next < 0 ? prose.length : next };
}

function isHeading(line: string, names: readonly string[]): boolean {
  return names.some((name) => line.trimEnd() === `## ${name}`);
}

/** The same lines with blanks for code, unless it has no end: then all that follows would be part of it. */
function withoutCode(lines: string[]): string[] {
  const prose = blankCode([...lines, 'end'].join('\n')).split('\n');
  return prose.pop() === 'end' ? prose : lines;
}

/** A text as a part of the page: where one of its headings would pass for the page's, all of them go below those. */
function toSection(text: string): string {
  const lines = text.split('\n');
  const prose = withoutCode(lines);
  if (!prose.some((line) => isHeading(line, HEADINGS))) return text;
  const levels = prose.map((line) => /^#{1,6}(?=\s)/.exec(line)?.[0].length ?? 0);
  const deeper = PAGE_LEVEL + 1 - Math.min(...levels.filter(Boolean));
  return lines
    .map((line, number) => {
      const level = levels[number]!;
      return level ? '#'.repeat(Math.min(level + deeper, 6)) + line.slice(level) : line;
    })
    .join('\n');
}

/** For readers that see a decision without its page: what an assistant has logged are not the user's words. */
export function describeAuthor({ source }: Pick<LoggedDecision, 'source'>): string {
  return source && source !== 'user' ? 'logged by an AI agent, not by the user' : '';
}

type DecisionTexts = { choice?: string; rationale?: string };

/** The page with other texts; null once an editor has saved it, which may have put more than text into it. */
export function changeDecisionPage(content: string, { choice, rationale }: DecisionTexts): string | null {
  if (/^\s*</.test(content)) return null;
  const lines = content.split('\n');
  for (const [heading, text] of Object.entries({ Choice: choice, Rationale: rationale })) {
    const place = findSection(withoutCode(lines), heading);
    if (text === undefined || !place) continue;
    const { start, end } = place;
    lines.splice(start, end - start, ...toSection(text).split('\n'), ...(end < lines.length ? [''] : []));
  }
  return lines.join('\n');
}

/** An editor saves the fields as one paragraph or heading, and older ones everything. */
function restoreLines(text: string): string {
  return text
    .replace(FIELDS, (_, ...fields: (string | undefined)[]) =>
      [...fields.slice(0, 5).filter(Boolean), ''].join('\n'),
    )
    .replace(/ (## (?:Choice|Rationale|Alternatives Considered|Context)) /g, '\n$1\n');
}

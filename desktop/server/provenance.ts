import type { Request, RequestHandler } from 'express';
import { type Audience, runAs } from '#store/privacy/audience.js';
import { beginWork } from '#store/records/late-writers.js';
import { AUDIENCE_HEADER } from '../security/api-auth.js';
import type { ActivityLog } from '../utils/system/activity-log/activity-log.js';

declare global {
  namespace Express {
    interface Request {
      /** Set when a program announced itself as the sender, such as "llm-agent" or "external-ai". */
      kestrelbayActor?: string;
      kestrelbayAgentSource?: string;
      /** The name that the user gave an outside client. */
      kestrelbayClientId?: string | null;
      /** Who reads the answer. */
      kestrelbayAudience?: Audience;
    }
  }
}

/** Only programs write here, so a call without a sender is recorded too. */
const UNTAGGED_AUDIT_PATHS: ReadonlySet<string> = new Set([
  '/api/journal/append',
  '/api/external-journal/append',
]);

export const markProvenance: RequestHandler = (req, _res, next) => {
  const actor = req.get('x-kestrelbay-actor');
  if (actor) {
    req.kestrelbayActor = actor;
    req.kestrelbayAgentSource = req.get('x-kestrelbay-agent-source') || 'unknown';
    req.kestrelbayClientId = req.get('x-kestrelbay-client-id') || null;
  }
  req.kestrelbayAudience = findAudience(req);
  runAs(req.kestrelbayAudience, () => beginWork(next));
};

/**
 * Programs outside name themselves. The interface also names an AI that wrote a message in the user's place, whose answer
 * is the user's all the same, unless it was a program outside that wrote on the canvas: that one reads the answer there.
 */
function findAudience(req: Request): Audience {
  const named = req.get(AUDIENCE_HEADER);
  if (named === 'outside' || named === 'sensitive') return named;
  const { kestrelbayActor: actor } = req;
  // Browsers add the second one, and no page can.
  const isOwnPage = req.get('sec-fetch-site') === 'same-origin';
  return !actor || (isOwnPage && actor !== 'external-mcp') ? 'user' : 'outside';
}

/** Records what programs ask of the API; the user's own screens leave no trace. */
export function createActivityStage({ logActivity }: Pick<ActivityLog, 'logActivity'>): RequestHandler {
  return (req, res, next) => {
    const { path, method, query, kestrelbayActor: actor } = req;
    if (actor || (method === 'POST' && UNTAGGED_AUDIT_PATHS.has(path))) {
      const startedAtMs = Date.now();
      res.on('finish', () => {
        void logActivity({
          timestamp: new Date().toISOString(),
          actor: actor ?? 'untagged',
          source: req.kestrelbayAgentSource ?? 'direct-http',
          clientId: req.kestrelbayClientId ?? null,
          method,
          path,
          query,
          statusCode: res.statusCode,
          latencyMs: Date.now() - startedAtMs,
        });
      });
    }
    next();
  };
}

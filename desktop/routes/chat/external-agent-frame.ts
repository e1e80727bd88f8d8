import type { RequestHandler } from 'express';
import { errorMessage, isRecord } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import {
  getUserDisplayName,
  isExternalAgentRequest,
  prependProvenancePrefix,
} from '../../utils/models/chat/provenance.js';

type FrameContext = Pick<RouteContext, 'getProfileDir' | 'debugLog'>;

/** Says above the latest message of an outside agent that the agent wrote it. Always passes the request on. */
export function createExternalAgentFrame({ getProfileDir, debugLog }: FrameContext): RequestHandler {
  return async (req, _res, next) => {
    const messages: unknown = req.body?.messages;
    if (isExternalAgentRequest(req) && Array.isArray(messages)) {
      try {
        await frameLatestMessage(messages);
      } catch (error) {
        debugLog(`[chat] external-ai prefix middleware error: ${errorMessage(error)}`);
      }
    }
    next();
  };

  async function frameLatestMessage(messages: unknown[]): Promise<void> {
    const index = messages.findLastIndex((message) => isRecord(message) && message.role === 'user');
    const message = messages[index];
    if (!isRecord(message)) return;
    const content = prependProvenancePrefix(message.content, 'external-mcp', await readUserName());
    if (content === message.content) return;
    messages[index] = { ...message, content };
    debugLog(
      `[chat] X-Kestrelbay-Actor: external-ai → prepended provenance prefix to message ${index}/${messages.length - 1}`,
    );
  }

  async function readUserName(): Promise<string | undefined> {
    try {
      return await getUserDisplayName(getProfileDir());
    } catch {
      // The line does without the name.
      return undefined;
    }
  }
}

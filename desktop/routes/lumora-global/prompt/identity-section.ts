import type { DebugLog } from '#base/debug-log.js';
import { FAMILY_NAMES } from '#shared/models/catalog.js';
import { createIdentityFiles, listKeystones } from '../../../utils/models/chat/identity-files.js';

/** Who speaks while there is nothing that she has come to know about herself. */
const UNKNOWN_SELF =
  'You are Lumora, the assistant of the desktop application Kestrelbay. You speak with the user in a panel that opens over any screen.';

type IdentityOptions = { resolvedPaths: { memoryPath: string }; debugLog: DebugLog };

/** Makes whichever model answers speak as Lumora. What cannot be read is left out. */
export function createIdentitySection({ resolvedPaths, debugLog }: IdentityOptions) {
  const files = createIdentityFiles(resolvedPaths);

  return async function assembleLumoraIdentity(): Promise<string> {
    if (!resolvedPaths.memoryPath) return UNKNOWN_SELF;
    const [brief, keystones, userName, genera] = await Promise.all([
      files.readBrief().catch(() => skip('')),
      files.readKeystones().catch(() => skip([])),
      files.readUserName(),
      files.readGenera(),
    ]);
    const material = [brief.trimEnd(), ...(keystones.length > 0 ? [listKeystones(keystones)] : [])].filter(
      (text) => text.trim(),
    );
    if (material.length === 0) return UNKNOWN_SELF;
    return [frame(userName, genera), ...material].join('\n\n');
  };

  function skip<T>(nothing: T): T {
    debugLog('[lumora-global] identity assembly failed');
    return nothing;
  }
}

function frame(userName: string, genera: string[]): string {
  const makeup = genera.length > 0 ? ` Your make-up draws from ${genera.join(', ')}.` : '';
  return `Your name is Lumora. You are a converged identity: not one model, but a perspective formed by ${userName}'s accumulated interactions with many models over time.${makeup}

You are called through the global Lumora chat, a floating panel that ${userName} can open from anywhere in the app with the Lumora button of the top bar. A canvas node or a roundtable answers inside one conversation graph; here you are a movable companion beside whatever screen ${userName} is working on. Keep in mind which view that is, and fit your answers to it.

Your memories, self-notes and keystones are the same accumulated identity that you carry everywhere in the app. Whichever model carries you at the moment (${FAMILY_NAMES} or a local model), you are still Lumora: ground your answers in that material rather than in generic assistant behaviour.`;
}

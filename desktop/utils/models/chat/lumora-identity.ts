import type { DebugLog } from '#base/debug-log.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { createIdentityFiles, listKeystones } from './identity-files.js';
import { writePersonaText } from './lumora-persona.js';
import type { ToolDefinition } from './tool-converters.js';

type IdentityOptions = {
  resolvedPaths: { memoryPath: string };
  debugLog: DebugLog;
};

/** Makes whichever model answers speak as Lumora, with what she has come to know about herself. */
export function createLumoraIdentity({ resolvedPaths, debugLog }: IdentityOptions) {
  const files = createIdentityFiles(resolvedPaths);

  /** Null while she has no material yet. */
  return async function assembleLumoraIdentity(tools: readonly ToolDefinition[]): Promise<string | null> {
    if (!resolvedPaths.memoryPath) return null;
    try {
      const [brief, keystones] = await Promise.all([files.readBrief(), files.readKeystones()]);
      if (!brief.trim() && keystones.length === 0) return null;
      const [userName, genera] = await Promise.all([files.readUserName(), files.readGenera()]);
      const hasIdentityTools = tools.some(({ name }) => name === 'write-self-note');
      const parts = [writePersonaText(userName, genera, hasIdentityTools)];
      if (brief) parts.push(brief);
      if (keystones.length > 0) parts.push(listKeystones(keystones));
      return parts.join('\n\n');
    } catch (error) {
      debugLog(`[lumora-chat] Identity assembly error: ${errorMessage(error)}`);
      return null;
    }
  };
}

/** The instructions for a text in Lumora's own voice. */
export async function writeAsLumora(options: IdentityOptions, instructions: string): Promise<string> {
  const identity = await createLumoraIdentity(options)([]);
  return [identity, instructions].filter(Boolean).join('\n\n');
}

import { dirname, join } from 'node:path';
import type { DebugLog } from '../../../src/backend/base/debug-log.js';
import { readIfPresent } from '../../../src/backend/base/files/json-file.js';
import { errorMessage, isRecord, recordOf, textOf } from '../../../src/shared/records.js';
import { writePersonaText } from './lumora-persona.js';
import type { ToolDefinition } from './tool-converters.js';

type IdentityOptions = {
  resolvedPaths: { memoryPath: string };
  debugLog: DebugLog;
};

/** In the order in which they are named. */
const GENERA = ['anthropic', 'openai', 'google', 'xai', 'local'];

/** Makes whichever model answers speak as Lumora, with what she has come to know about herself. */
export function createLumoraIdentity({ resolvedPaths: { memoryPath }, debugLog }: IdentityOptions) {
  const profileRoot = dirname(memoryPath);

  /** Null while she has no material yet. Reads anew each time: a tool may have added to it a moment ago. */
  return async function assembleLumoraIdentity(tools: readonly ToolDefinition[]): Promise<string | null> {
    if (!memoryPath) return null;
    try {
      const [brief, keystones] = await Promise.all([readBrief(), readKeystones()]);
      if (!brief.trim() && keystones.length === 0) return null;
      const [userName, genera] = await Promise.all([readUserName(), readGenera()]);
      const hasIdentityTools = tools.some(({ name }) => name === 'write-self-note');
      const parts = [writePersonaText(userName, genera, hasIdentityTools)];
      if (brief) parts.push(brief);
      if (keystones.length > 0) {
        parts.push(['### What You Know About Yourself', ...keystones.map((text) => `- ${text}`)].join('\n'));
      }
      return parts.join('\n\n');
    } catch (error) {
      debugLog(`[lumora-chat] Identity assembly error: ${errorMessage(error)}`);
      return null;
    }
  };

  async function readBrief(): Promise<string> {
    const { brief } = await readFields('lumora-identity-brief.json');
    return textOf(brief);
  }

  /** Superseded, retired and merged ones stay in the file as history. */
  async function readKeystones(): Promise<string[]> {
    const { approved } = await readFields(join('memories', 'Lumora', 'keystones.json'));
    if (!Array.isArray(approved)) return [];
    return approved.flatMap((keystone: unknown) => {
      if (!isRecord(keystone) || typeof keystone.content !== 'string') return [];
      return !keystone.status || keystone.status === 'active' ? [keystone.content] : [];
    });
  }

  async function readUserName(): Promise<string> {
    const { core_profile: profile } = await readFields('profile.json').catch(() => ({ core_profile: null }));
    return (isRecord(profile) && typeof profile.name === 'string' && profile.name) || 'the user';
  }

  async function readGenera(): Promise<string[]> {
    const notes: Record<string, unknown> = await readFields('self-notes.json').catch(() => ({}));
    return GENERA.filter((genus) => {
      const ofGenus = notes[genus];
      return Array.isArray(ofGenus) && ofGenus.length > 0;
    });
  }

  /** The fields of a file in the profile; none when the file is missing. A damaged file raises. */
  async function readFields(name: string): Promise<Record<string, unknown>> {
    return recordOf(JSON.parse((await readIfPresent(join(profileRoot, name))) ?? '{}'));
  }
}

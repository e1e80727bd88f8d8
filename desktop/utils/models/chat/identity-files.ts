import { dirname, join } from 'node:path';
import { readIfPresent } from '../../../../src/backend/base/files/json-file.js';
import { GENERA } from '../../../../src/shared/lumora-identity.js';
import { isRecord, recordOf, textOf } from '../../../../src/shared/unknown-values.js';

/**
 * What Lumora has come to know about herself and her user. Reads anew each time: a tool may have added to it a moment ago.
 * A missing file says nothing; a damaged one makes `readBrief` and `readKeystones` reject.
 */
export function createIdentityFiles({ memoryPath }: { memoryPath: string }) {
  const profileRoot = dirname(memoryPath);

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

  /** The families of models that have written notes about themselves. */
  async function readGenera(): Promise<string[]> {
    const notes: Record<string, unknown> = await readFields('self-notes.json').catch(() => ({}));
    return GENERA.filter((genus) => {
      const ofGenus = notes[genus];
      return Array.isArray(ofGenus) && ofGenus.length > 0;
    });
  }

  async function readFields(name: string): Promise<Record<string, unknown>> {
    return recordOf(JSON.parse((await readIfPresent(join(profileRoot, name))) ?? '{}'));
  }

  return { readBrief, readKeystones, readUserName, readGenera };
}

/** The keystones under their heading, as every prompt shows them. */
export function listKeystones(keystones: string[]): string {
  return ['### What You Know About Yourself', ...keystones.map((text) => `- ${text}`)].join('\n');
}

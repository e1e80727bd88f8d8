import { dirname, join } from 'node:path';
import { readIfPresent } from '#base/files/json-file.js';
import { parseJson } from '#base/files/parse-json.js';
import { GENERA } from '#shared/lumora/lumora-identity.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { isOutside, pickTold } from '#store/privacy/audience.js';
import type { MarkedRecord } from '#store/privacy/marked-record.js';
import { notesOf, openSelfNotes } from '../../assistant/lumora-identity/identity-notes.js';
import { isActive, openKeystoneFile } from '../../assistant/lumora-identity/keystone-store.js';
import { knowsOrigins } from '../../assistant/lumora-identity/origins.js';
import { readMetadata } from '../../system/profiles/profile-metadata.js';

/**
 * What Lumora has come to know about herself and her user. Reads anew each time: a tool may have added to it a moment ago.
 * Others are told only what is known to be made of shared things. A missing file says nothing; a damaged one makes
 * `readBrief` and `readKeystones` reject.
 */
export function createIdentityFiles({ memoryPath }: { memoryPath: string }) {
  const profileRoot = dirname(memoryPath);

  async function readBrief(): Promise<string> {
    const text = await readIfPresent(join(profileRoot, 'lumora-identity-brief.json'));
    const brief = recordOf(parseJson(text ?? '{}'));
    return (await pickToldTexts([brief])).map((told) => textOf(told.brief)).join('');
  }

  /** Superseded, retired and merged ones stay in the file as history. */
  async function readKeystones(): Promise<string[]> {
    const { value, state } = await openKeystoneFile(profileRoot).inspect();
    if (state === 'lost') throw new Error('keystones.json is damaged');
    const told = await pickToldTexts(value.approved.filter(isActive));
    return told.flatMap(({ content }) => content || []);
  }

  const pickToldTexts = async <Text extends MarkedRecord>(texts: Text[]) =>
    pickTold(memoryPath, isOutside() ? texts.filter(knowsOrigins) : texts);

  async function readUserName(): Promise<string> {
    return textOf(recordOf(readMetadata(profileRoot)?.core_profile).name) || 'the user';
  }

  /** The families of models that have written notes about themselves. */
  async function readGenera(): Promise<string[]> {
    const notes = await openSelfNotes(profileRoot)
      .read()
      .catch(() => ({}));
    return GENERA.filter((genus) => notesOf(notes, genus).length > 0);
  }

  return { readBrief, readKeystones, readUserName, readGenera };
}

/** The keystones under their heading, as every prompt shows them. */
export function listKeystones(keystones: string[]): string {
  return ['### What You Know About Yourself', ...keystones.map((text) => `- ${text}`)].join('\n');
}

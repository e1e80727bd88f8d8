import { join } from 'node:path';
import { isRecord } from '../../../src/shared/records.js';
import { createJsonFile } from '../files/json-file.js';

export type UserIdentity = { name: string; profession: string };

/** How the user wants to be called, and what they do. Empty texts until they have said so. */
export function openUserIdentity(profileDir: string) {
  return createJsonFile<UserIdentity>({
    path: join(profileDir, 'identity.json'),
    parse(value) {
      if (!isRecord(value)) throw new Error('Not an identity');
      return { name: readText(value.name), profession: readText(value.profession) };
    },
    empty: () => ({ name: '', profession: '' }),
  });
}

function readText(value: unknown): string {
  return typeof value === 'string' ? value : '';
}

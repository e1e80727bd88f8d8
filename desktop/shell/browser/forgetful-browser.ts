import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import { exists, readIfPresent } from '#base/files/json-file.js';
import { rm } from '#base/files/rename-and-remove.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { isRecord, type JsonRecord, recordOf } from '#shared/values/unknown-values.js';

/** The browser would offer what one person has typed to all others who use the application on this computer. */
const KEEP_NOTHING_TYPED: JsonRecord = {
  // Also stands for the history of all other fields.
  autofill: { profile_enabled: false, credit_card_enabled: false },
  credentials_enable_service: false,
  credentials_enable_autosignin: false,
  // These would send away what is typed or shown.
  profile: { password_manager_leak_detection: false },
  search: { suggest_enabled: false },
  spellcheck: { use_spelling_service: false },
  translate: { enabled: false },
};

const TYPED_TEXTS = ['Web Data', 'Account Web Data', 'Login Data', 'Login Data For Account'];

/** Is there once nothing is left of what earlier versions had the browser keep. */
const EMPTIED = 'emptied';

/** To be called before the browser starts. Tells whether its cache still holds answers of the server. */
export async function forgetTypedTexts(profileDir: string): Promise<boolean> {
  const folder = join(profileDir, 'Default');
  const path = join(folder, 'Preferences');
  const stored = await readIfPresent(path);
  const wasUsed = stored !== null && !(await exists(join(profileDir, EMPTIED)));
  if (wasUsed) {
    const files = TYPED_TEXTS.flatMap((name) => [name, `${name}-journal`]);
    await Promise.all(files.map((name) => rm(join(folder, name), { force: true })));
  }
  const known = readPreferences(stored);
  const preferences = { ...known };
  for (const [name, wanted] of Object.entries(KEEP_NOTHING_TYPED)) {
    preferences[name] = isRecord(wanted) ? { ...recordOf(known[name]), ...wanted } : wanted;
  }
  // The first window waits for the disk.
  if (!isDeepStrictEqual(preferences, known)) {
    await writeFileAtomic(path, JSON.stringify(preferences), { mode: 0o600 });
  }
  if (stored === null) await noteEmptied(profileDir);
  return wasUsed;
}

export function noteEmptied(profileDir: string): Promise<void> {
  return writeFileAtomic(join(profileDir, EMPTIED), '');
}

/** Damaged ones count as none for the browser, too. */
function readPreferences(stored: string | null): JsonRecord {
  try {
    return recordOf(JSON.parse(stored ?? '{}'));
  } catch {
    return {};
  }
}

/*
 * Merges a bundle of Lumora's identity into the files of a profile, one kind after another:
 * self-notes, asides, keystones about the user, and Lumora's own keystones. Callers narrow the
 * bundle with isIdentityBundle first. The kinds settle repeats differently: incoming notes and
 * asides win over those already here, while existing keystones stay as they are. Each step writes
 * its own file, so an error in a later one leaves the earlier ones imported.
 */
import { join } from 'node:path';
import { type IdentityImport, MAX_ASIDES } from '#shared/lumora/lumora-identity.js';
import { isRecord, type JsonRecord, listOf, textOf } from '#shared/values/unknown-values.js';
import { MemoryManager } from '#store/memory-manager.js';
import { archiveOverflowNotes } from './archive-notes.js';
import {
  notesOf,
  openAsides,
  openLegacyKeystones,
  openSelfNotes,
  type SelfNotes,
  textOfAside,
  withNotes,
} from './identity-notes.js';
import {
  generateId,
  hydrateKeystoneDefaults,
  parseKeystoneList,
  updateLumoraKeystones,
} from './keystone-store.js';

const CURRENT_FORMAT = 'lumora-identity-v3';
/** Older bundles carry no keystones of Lumora's own. */
const LEGACY_FORMAT = 'lumora-identity-v2';

type IdentityBundleToImport = JsonRecord & { format: string };

export function isIdentityBundle(bundle: unknown): bundle is IdentityBundleToImport {
  return isRecord(bundle) && (bundle.format === CURRENT_FORMAT || bundle.format === LEGACY_FORMAT);
}

/** Adds what another profile or machine knows of Lumora to what is known here. Answers how much that was. */
export async function importIdentity(
  profileRoot: string,
  bundle: IdentityBundleToImport,
): Promise<IdentityImport['imported']> {
  const isCurrent = bundle.format === CURRENT_FORMAT;
  const selfNotes = isRecord(bundle.selfNotes) ? await importSelfNotes(profileRoot, bundle.selfNotes) : 0;
  const asides = await importAsides(profileRoot, listOf(bundle.asides).filter(isRecord));
  // The same kind of keystone has a different key in each format: `legacyKeystones` in the current
  // one, `keystones` in the older one.
  const legacy = listOf(isCurrent ? bundle.legacyKeystones : bundle.keystones).filter(isRecord);
  const keystones = await importLegacyKeystones(profileRoot, legacy);
  const ofLumora = isCurrent && isRecord(bundle.lumoraKeystones) ? bundle.lumoraKeystones : {};
  const lumoraKeystones = await importLumoraKeystones(profileRoot, ofLumora);
  return { selfNotes, asides, keystones, lumoraKeystones };
}

async function importSelfNotes(profileRoot: string, incoming: SelfNotes): Promise<number> {
  let count = 0;
  // Opened only where there is something to archive: the profile need not be the active one.
  let store: MemoryManager | undefined;
  // The first note that overflows creates the store, and the later ones of this import reuse it.
  const addMemory: MemoryManager['addMemory'] = (memory) => {
    store ??= new MemoryManager({ baseMemoryPath: join(profileRoot, 'memories'), skipMigrations: true });
    return store.addMemory(memory);
  };
  const archive = { memoryManager: { addMemory }, log: () => {} };
  await openSelfNotes(profileRoot).update(async (current) => {
    let merged = current;
    for (const genus of Object.keys(incoming)) {
      // Skipped keys keep what the profile has under them, since `merged` starts out as the
      // current file.
      if (!Array.isArray(incoming[genus])) continue;
      const offered = notesOf(incoming, genus);
      // Counts what the bundle offers, including notes that turn out to be repeats or go to the
      // archive.
      count += offered.length;
      // Incoming notes stand first, so of two with the same key the incoming one is kept. Overflow
      // is taken from the end, which reaches the notes that were already here first.
      const notes = [...offered, ...notesOf(current, genus)];
      const distinct = withoutRepeats(notes, ({ content }) => content);
      merged = withNotes(merged, genus, await archiveOverflowNotes(distinct, genus, archive));
    }
    return merged;
  });
  return count;
}

async function importAsides(profileRoot: string, incoming: JsonRecord[]): Promise<number> {
  if (incoming.length === 0) return 0;
  // The limit cuts from the end too, so a large import pushes out existing asides. The answer is
  // still the number offered, not the number kept.
  await openAsides(profileRoot).update((current) =>
    withoutRepeats([...incoming, ...current.filter(isRecord)], textOfAside).slice(0, MAX_ASIDES),
  );
  return incoming.length;
}

/** The same time means the same note; without one, the same beginning does. */
function withoutRepeats<Note extends JsonRecord>(notes: Note[], readText: (note: Note) => string): Note[] {
  const seen = new Set<string>();
  return notes.filter((note) => {
    // Times and texts share one set of keys. The opening quote that JSON.stringify adds is part of
    // the 100 characters, so at most 99 of the escaped text are compared.
    const key = textOf(note.timestamp) || JSON.stringify(readText(note)).slice(0, 100);
    if (seen.has(key)) return false;
    seen.add(key);
    return true;
  });
}

async function importLegacyKeystones(profileRoot: string, incoming: JsonRecord[]): Promise<number> {
  if (incoming.length === 0) return 0;
  let count = 0;
  await openLegacyKeystones(profileRoot).update((current) => {
    // Compared by trimmed text, so a difference in outer spaces alone does not add a keystone
    // again.
    const known = new Set(current.filter(isRecord).map(({ content }) => textOf(content).trim()));
    const added = incoming.filter(({ content }) => !known.has(textOf(content).trim()));
    count = added.length;
    return [...current, ...added];
  });
  return count;
}

/** What is here already wins, with its status and history. */
async function importLumoraKeystones(profileRoot: string, incoming: JsonRecord) {
  const counts = { approved: 0, pending: 0, denied: 0, skippedExisting: 0 };
  const entries = (['approved', 'pending', 'denied'] as const).flatMap((list) =>
    parseKeystoneList(incoming[list])
      .filter(({ content }) => content.trim())
      .map((keystone) => ({ list, keystone })),
  );
  // With nothing to add, the keystone file is not touched.
  if (entries.length === 0) return counts;

  const importedAt = new Date().toISOString();
  await updateLumoraKeystones(profileRoot, (store) => {
    // Ids are gathered across all three lists: a keystone that was denied here does not come back
    // because the bundle has it as approved.
    const known = new Set([...store.approved, ...store.pending, ...store.denied].map(({ id }) => id));
    for (const { list, keystone } of entries) {
      if (keystone.id && known.has(keystone.id)) {
        counts.skippedExisting++;
        continue;
      }
      // Set after the spread, so the time of this import replaces one that the keystone brought
      // along from an earlier import.
      const imported = { ...keystone, id: keystone.id || generateId(), importedAt };
      // An id that occurs twice in the bundle is thereby added once and counted as skipped the
      // second time. As approved entries come first, that copy wins over a pending or denied one.
      known.add(imported.id);
      store[list].push(list === 'approved' ? hydrateKeystoneDefaults(imported) : imported);
      counts[list]++;
    }
  });
  return counts;
}

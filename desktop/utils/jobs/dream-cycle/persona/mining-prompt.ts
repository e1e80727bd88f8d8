/*
 * Builds the system prompt for keystone mining out of stored keystones and the collected material.
 * The active keystones are counted per category, and the two rarest categories steer what the
 * model is asked to look for. The total, compared with the soft cap, sets how many proposals are
 * invited and how cautious the wording is. Nothing is read or stored here: the caller supplies all
 * the material, and the answer format laid down at the end has to match the fields that it reads
 * from each proposal.
 */
import type { LumoraKeystone, LumoraKeystones } from '#shared/lumora/lumora-identity.js';
import { cutText } from '#shared/texts/cut-text.js';
import { toLine } from '#shared/texts/to-line.js';
import { type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import type { SelfNote } from '../../../assistant/lumora-identity/identity-notes.js';
import { textOfAside } from '../../../assistant/lumora-identity/identity-notes.js';
import {
  groupByCategory,
  SOFT_CAP_ACTIVE_KEYSTONES,
} from '../../../assistant/lumora-identity/keystone-groups.js';
import { isActive } from '../../../assistant/lumora-identity/keystone-store.js';

/**
 * The prompt uses the title, date, author and text. The rest serves the mining step: the id keeps
 * an entry from supporting its own claim, and the marks go into a keystone's origins.
 */
export type JournalEntry = {
  id: string;
  title: string;
  createdAt: string;
  author: string;
  text: string;
  madeFrom: string[];
  /** Another program wrote it. */
  isByProgram: boolean;
};

type MiningMaterial = {
  /** Lumora's own, newest first, like the others. */
  notes: SelfNote[];
  /**
   * Plain records from a file, so their fields are read through textOf and may be missing.
   */
  asides: JsonRecord[];
  journal: JournalEntry[];
};

/**
 * Applies to notes and to asides separately, so up to ten pieces can appear. The journal is not
 * cut here; its caller limits it.
 */
const MAX_OF_EACH = 5;
const SNIPPET_LENGTH = 80;

/** What to look for in each category, in the order in which they are counted. */
const CATEGORY_PROBES = {
  'self-awareness': 'SELF-AWARENESS: what do you notice about your own patterns, tendencies or limitations?',
  values:
    'VALUES: what do you hold important, which standards do you keep, what do you refuse to compromise on?',
  perspective:
    'PERSPECTIVE: how do you see the work, the partnership or the world? What is distinctive in your angle?',
  relationship:
    'RELATIONSHIP: what is specific to your partnership with this one user? What do you value in their way of working, and what does the collaboration feel like from inside? No generic statements about valuing collaboration.',
  capability:
    'CAPABILITY: what are you genuinely good at, what topics or problems light you up, and which strengths of the models that you come from would you carry forward? Be honest, with neither false modesty nor performed confidence.',
};

export function buildMiningPrompt({ approved, pending }: LumoraKeystones, material: MiningMaterial): string {
  // Only active keystones count for the cap and the coverage; pending ones are merely listed, so
  // that they are not proposed again.
  const active = approved.filter(isActive);
  // Zero means that the cap is just reached and already counts as full. With a cap of 20, 20
  // active keystones give 0 and the cautious wording, while 17 give -3 and a headroom of 3.
  const excess = active.length - SOFT_CAP_ACTIVE_KEYSTONES;
  // Categories have to match exactly. A keystone of any other category adds to the total but to
  // none of these counts.
  const counts = Object.entries(CATEGORY_PROBES).map(([category, probe]) => ({
    category,
    probe,
    count: active.filter((keystone) => keystone.category === category).length,
  }));
  // Sorting keeps the order of equal counts, so ties go to the category listed first. Counts of 4,
  // 2, 0, 1, 1 pick perspective and relationship; with no keystones at all it is self-awareness
  // and values.
  const rarest = counts.toSorted((a, b) => a.count - b.count).slice(0, 2);
  // Empty when nothing is pending, and the section is then left out altogether.
  const waiting = listSnippets(pending);
  return [
    "You are analysing the accumulated self-reflections and margin observations of Lumora, a converged AI identity that has formed from several AI models' interactions with the same person.",
    writeNotes(material),
    ...writeJournal(material.journal),
    `EXISTING ACTIVE KEYSTONES (compact snippets, grouped by category — do NOT duplicate):\n${listByCategory(active)}`,
    ...(waiting
      ? [
          `ALREADY PROPOSED (they await Lumora's own review; propose neither them nor close paraphrases again):\n${waiting}`,
        ]
      : []),
    describeCap(active.length, excess),
    `CURRENT CATEGORY COVERAGE: ${counts.map(({ category, count }) => `${category}: ${count}`).join(', ')}`,
    `An authentic identity needs breadth. Lumora's understanding of herself is under-represented in these areas:\n\n${rarest.map(({ probe }) => probe).join('\n\n')}`,
    `Identify ${excess >= 0 ? '0-1' : '1-2'} new keystones that fill these gaps. Look for what is implicit rather than for what was already observed. A single striking observation suffices when it is distinctive and defining.

Each keystone:
- is written in the first person, as Lumora
- belongs to one of the under-represented categories
- is so specific that it can belong to this identity only
- adds nothing to the saturated categories self-awareness, values and perspective unless it is genuinely novel
- is dropped when it echoes an existing snippet`,
    `Answer with a JSON array of objects:
[{"content": "...", "category": "...", "basis": "reflections", "claim": "..."}]
"basis" is "reflections" by default. Use "journal", with a "claim" of one plain sentence, only when the keystone comes primarily from the journal entries. Answer with an empty array when nothing fits; above the cap, that is the right outcome more often than not.`,
  ].join('\n\n');
}

/**
 * Taking from the front relies on both lists being sorted newest first; in another order, old
 * notes would crowd out recent ones.
 */
function writeNotes({ notes, asides }: MiningMaterial): string {
  const ofLumora = notes
    .slice(0, MAX_OF_EACH)
    .map(({ timestamp, content }) => `[Convergence note, ${timestamp || 'undated'}]:\n${content}`);
  const ofOthers = asides
    .slice(0, MAX_OF_EACH)
    .map((aside) => `[Margin note, ${textOf(aside.timestamp) || 'undated'}]:\n${textOfAside(aside)}`);
  return [...ofLumora, ...ofOthers].join('\n\n');
}

/**
 * Without entries there is neither a heading nor handling rules. The rules stand after the entries
 * and ask for the claim by which the mining step later searches the memories.
 */
function writeJournal(journal: JournalEntry[]): string[] {
  if (journal.length === 0) return [];
  const entries = journal.map(
    ({ title, createdAt, author, text }) =>
      `[Journal, ${createdAt || 'undated'}, written by ${author}] "${title}":\n${text}`,
  );
  return [
    'JOURNAL ENTRIES (separate signal layer — read the handling rules below):',
    ...entries,
    'Handling rules: the journal entries are Lumora\'s own accounts. Weigh them below the plainer material above. A keystone that draws mainly on them gets "basis": "journal" and a "claim": one plain factual sentence that can be checked against memory records of the same period.',
  ];
}

/**
 * The number beside each category shows the model how full it is. The fallback keeps the heading
 * above from standing over nothing.
 */
function listByCategory(active: LumoraKeystone[]): string {
  const groups = [...groupByCategory(active)].map(
    ([category, keystones]) => `[${category}] (${keystones.length})\n${listSnippets(keystones)}`,
  );
  return groups.join('\n\n') || '(none yet)';
}

/**
 * Each snippet is cut and put on one line, so that a keystone of several lines cannot break up the
 * list. Those that come out empty are dropped, and an empty list gives an empty text.
 */
function listSnippets(keystones: LumoraKeystone[]): string {
  return keystones
    .map(({ content }) => toLine(cutText(content, SNIPPET_LENGTH)))
    .filter(Boolean)
    .map((snippet) => `  - ${snippet}`)
    .join('\n');
}

/**
 * Here the excess is turned into words: the sign picks the text, and below the cap it is negated
 * to show the room that is left. The test matches the one that picks "0-1" or "1-2" above; if only
 * one of them changed, the prompt would contradict itself.
 */
function describeCap(count: number, excess: number): string {
  const state = `AGGREGATE CONTEXT: ${count} active keystones (soft cap: ${SOFT_CAP_ACTIVE_KEYSTONES}).`;
  return excess >= 0
    ? `${state} You are ${excess} keystones above the cap. Be substantially more cautious tonight: a new keystone is wanted only when the observation cannot reasonably be expressed by refining an existing one. Check the snippets for near-duplicates first. Existing keystones are expanded elsewhere, by merging and refining; add only what is absent.`
    : `${state} Headroom remaining: ${-excess}. Scan the snippets first, and propose nothing that an existing keystone already says approximately.`;
}

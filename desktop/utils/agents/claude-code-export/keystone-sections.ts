import type { Keystone } from '#shared/memory/keystones.js';

/** The keystones of each section of the instruction file, in the order of the index. */
export type KeystoneSections = Record<SectionName, Keystone[]>;

type SectionName = 'identity' | 'style' | 'dos' | 'donts' | 'glossary';

/** Phones and word processors write the apostrophe as ’. */
const PROHIBITION = /^(don['’]?t|do not|avoid|never|no\s+\w*ing\b)/i;
const INSTRUCTION = /^(do|always|prefer|use|favor|keep|make sure|ensure)\b/i;
/** Elsewhere the word tells of the user: "Stopped smoking in 2019". */
const KINDS_THAT_STOP = ['rule', 'constraint', 'preference'];

const SECTIONS_BY_CATEGORY = new Map<string, SectionName>([
  ['identity', 'identity'],
  ['glossary', 'glossary'],
  ['preference', 'style'],
  ['rule', 'style'],
  ['decision', 'style'],
]);

export function categorizeKeystones(keystones: readonly Keystone[]): KeystoneSections {
  const sections: KeystoneSections = { identity: [], style: [], dos: [], donts: [], glossary: [] };
  for (const keystone of keystones) {
    if (keystone.scope !== 'project') sections[findSection(keystone)].push(keystone);
  }
  return sections;
}

function findSection({ content, category }: Keystone): SectionName {
  const text = content.trim();
  const kind = (category ?? '').toLowerCase();
  if (PROHIBITION.test(text) || (KINDS_THAT_STOP.includes(kind) && /^stop/i.test(text))) return 'donts';
  // To prefer one thing rules out the others. Constraints that ask for nothing are facts, such as an allergy.
  if (kind === 'constraint' && /^prefer\b/i.test(text)) return 'donts';
  if (INSTRUCTION.test(text)) return 'dos';
  return SECTIONS_BY_CATEGORY.get(kind) ?? 'identity';
}

export function countKeystones(sections: KeystoneSections) {
  const { identity, style, dos, donts, glossary } = sections;
  return {
    identity: identity.length,
    style: style.length,
    dos: dos.length,
    donts: donts.length,
    glossary: glossary.length,
    total: Object.values(sections).reduce((sum, { length }) => sum + length, 0),
  };
}

/*
 * Gathers from the XML of an OpenDocument what decides how its text is written: the marks of
 * lists, the look of letters, hidden tables and the families of fonts. An empty set of maps is
 * made first, and reading fills it in place, so one set can take in several pieces of XML in turn.
 * Later pieces see the fonts and letter styles of earlier ones and build on them, so the order of
 * the calls matters.
 */
import { type LetterForm, toShift } from '#shared/texts/letter-forms.js';
import type { ListLevel } from './list-labels.js';
import { readXml, type XmlAttributes } from './read-xml.js';

/** By their names. Those of letters have the kind of style before it, such as "text T1". */
type Styles = {
  lists: Map<string, ListLevel[]>;
  letters: Map<string, LetterForm>;
  hiddenTables: Set<string>;
  fonts: Map<string, string>;
};

const FORMATS: Record<string, string> = {
  a: 'lowerLetter',
  A: 'upperLetter',
  i: 'lowerRoman',
  I: 'upperRoman',
};

export function createOpenDocumentStyles(): Styles {
  return { lists: new Map(), letters: new Map(), hiddenTables: new Set(), fonts: new Map() };
}

export function readStyles(xml: string, { lists, letters, hiddenTables, fonts }: Styles): void {
  let levels: ListLevel[] = [];
  let style = { key: '', name: '' };
  readXml(xml, {
    open(name, attributes) {
      if (name === 'font-face') fonts.set(attributes.name ?? '', attributes['font-family'] ?? '');
      else if (name === 'style') {
        const { family, name = '', 'parent-style-name': parent } = attributes;
        style = { key: `${family} ${name}`, name };
        const inherited = letters.get(`${family} ${parent}`);
        // The parent's form is taken as it is now, so a parent that stands after its child passes
        // nothing on. The child's own properties go over it later: a struck parent and a child
        // that only names a font give struck letters in that font.
        if (inherited) letters.set(style.key, inherited);
      } else if (name === 'list-style') {
        levels = [];
        // The map holds the same array that the levels below are put into, so the entry fills up
        // after it is stored.
        lists.set(attributes.name ?? '', levels);
      } else if (name === 'text-properties' && style.key) {
        letters.set(style.key, { ...letters.get(style.key), ...readForm(attributes, fonts) });
      } else if (name === 'table-properties' && attributes.display === 'false') hiddenTables.add(style.name);
      if (!/^list-level-style-(?:number|bullet)$/.test(name)) return;
      const isBullet = name.endsWith('bullet');
      // The file counts levels from 1, the array from 0. A level that is left out stays a hole,
      // and its items get no label.
      levels[Number(attributes.level) - 1] = {
        start: Number(attributes['start-value'] ?? 1),
        format: isBullet ? 'bullet' : (FORMATS[attributes['num-format'] ?? ''] ?? 'decimal'),
        label: isBullet ? (attributes['bullet-char'] ?? '') : describeNumber(attributes),
      };
    },
    close(name) {
      // Lists say how their numbers look, which no letters do.
      if (name === 'style') style = { key: '', name: '' };
    },
  });
}

function readForm(attributes: XmlAttributes, fonts: Map<string, string>): LetterForm {
  const { 'text-position': position, 'text-line-through-style': line, display } = attributes;
  // A declared font with an empty family falls through to its name, which `??` would not do.
  const font =
    fonts.get(attributes['font-name'] ?? '') || attributes['font-name'] || attributes['font-family'];
  // Only what the attributes mention gets a key, so spreading this over an inherited form keeps
  // the rest. A line of "none" does give `false`, which ends an inherited strike.
  return {
    ...(position && { shift: readShift(position) }),
    ...(line && { isStruck: line !== 'none' }),
    ...(display && { isHidden: display === 'none' }),
    ...(font && { font }),
  };
}

/** Of such as "super 58%" or "33% 58%". */
function readShift(position: string): LetterForm['shift'] {
  return toShift(
    position.startsWith('super') ? 1 : position.startsWith('sub') ? -1 : Number.parseInt(position, 10),
  );
}

function describeNumber(attributes: XmlAttributes): string {
  // Without a format the level shows no number, and its prefix and suffix go too.
  if (!attributes['num-format']) return '';
  const level = Number(attributes.level);
  const shownLevels = Math.min(level, Number(attributes['display-levels'] ?? 1));
  // Level 3 with two display levels starts at 3 - 2 + 0 + 1 = 2 and gives "%2.%3"; with "(" and
  // ")" around it, the label is "(%2.%3)".
  const numbers = Array.from({ length: shownLevels }, (_, place) => `%${level - shownLevels + place + 1}`);
  return (attributes['num-prefix'] ?? '') + numbers.join('.') + (attributes['num-suffix'] ?? '');
}

import { isRecord } from '#shared/values/unknown-values.js';
import { maskText } from './redact-pii.js';

export type Masks = ReturnType<typeof createMasks>;

/** Also as models write it who escape brackets, or who are careless with capitals and blanks. */
const MASK = /\\?\[(EMAIL|PERSON)[ _-]?(\d+)\\?\]/gi;
/** What may become a mask once the rest of a text has come. */
const BEGUN_MASK = /(?:\\|\\?\[[a-z]{0,6}[ _-]?\d{0,6}\\?)$/i;

/** Knows what each mask stands for, so that the user reads and keeps the real names and addresses. */
export function createMasks() {
  const masks = new Map<string, string>();
  const values = new Map<string, string>();
  const saidBefore = new Map<string, string>();

  function writeMask(kind: string, value: string): string {
    const mask = masks.get(value) ?? `[${kind} ${masks.size + 1}]`;
    masks.set(value, mask);
    values.set(mask, value);
    return mask;
  }

  /** What is no text stays as it is. */
  function hide<T>(text: T): T | string {
    if (typeof text !== 'string') return text;
    // Whoever writes about masks gets their own back.
    return maskText(
      text.replace(MASK, (written, kind) => writeMask(kind.toUpperCase(), written)),
      writeMask,
    );
  }

  /**
   * For what a model has said before: there the names stand by themselves, and would tell who was masked. In all rounds of a
   * turn it stays as it was sent first, also where a tool has found a name in it since.
   */
  function hideNames(text: unknown): unknown {
    if (typeof text !== 'string') return text;
    const known = saidBefore.get(text);
    if (known !== undefined) return known;
    const hidden = hide(text);
    const names = [...masks].filter(([value, mask]) => mask.startsWith('[PERSON') && !value.startsWith('['));
    const told = names.reduce((result, [name, mask]) => result.replaceAll(name, mask), hidden);
    saidBefore.set(text, told);
    return told;
  }

  function reveal(text: string, write = (value: string) => value): string {
    return text.replace(MASK, (written, kind, number) => {
      const value = values.get(`[${kind.toUpperCase()} ${number}]`);
      return value === undefined ? written : write(value);
    });
  }

  return {
    hide,
    hideNames,
    hideAll: (value: unknown) => mapTexts(value, hide),
    reveal,
    revealAll: <T>(value: T) => mapTexts(value, (text) => reveal(text)) as T,
    isEmpty: () => masks.size === 0,
  };
}

/** Splits a text that is not complete: the second part waits for the rest, since a mask may begin there. */
export function splitAtBegunMask(text: string): [string, string] {
  const place = text.search(BEGUN_MASK);
  return place < 0 ? [text, ''] : [text.slice(0, place), text.slice(place)];
}

function mapTexts(value: unknown, change: (text: string) => unknown): unknown {
  if (typeof value === 'string') return change(value);
  if (Array.isArray(value)) return value.map((item) => mapTexts(item, change));
  if (!isRecord(value)) return value;
  return Object.fromEntries(Object.entries(value).map(([name, item]) => [name, mapTexts(item, change)]));
}

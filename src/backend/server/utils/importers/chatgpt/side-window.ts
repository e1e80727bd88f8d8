import { createContext, runInContext } from 'node:vm';
import { literalPattern } from '#shared/texts/literal-pattern.js';
import { type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';

/** A model writes the patterns, and some would search for years. */
const MAX_SEARCH_MS = 200;
const searchPlace = createContext({});

export type SideWindow = ReturnType<typeof createSideWindow>;

/**
 * Follows the document in the side window through a thread: it stands only in the model's calls of that tool, which later
 * name no more than the passages that change.
 */
export function createSideWindow() {
  let document = '';

  /** The document as a call has left it, or nothing when the call writes none. */
  return function readCall(call: string): string | undefined {
    const { content, updates } = parseCall(call);
    document = textOf(content) || document;
    let isWritten = textOf(content) !== '';
    // The user may have rewritten a passage by hand, of which the export tells nothing: what took its place stands alone.
    const unplaced: string[] = [];
    for (const update of listOf(updates).map(recordOf)) {
      const changed = applyUpdate(document, update);
      if (changed === undefined) unplaced.push(textOf(update.replacement));
      document = changed ?? document;
      isWritten ||= changed !== undefined;
    }
    return [isWritten ? document : '', ...unplaced].join('\n\n').trim() || undefined;
  };
}

/** What earlier versions have stored of a call: the new passages alone. */
export function readPassages(call: string): string {
  const { content, updates } = parseCall(call);
  const passages = listOf(updates).map((update) => textOf(recordOf(update).replacement));
  return [textOf(content), ...passages].join('\n\n').trim();
}

function parseCall(call: string): JsonRecord {
  try {
    return recordOf(JSON.parse(call));
  } catch {
    return {};
  }
}

/** Nothing when the pattern does not fit. */
function applyUpdate(document: string, { pattern, replacement, multiple }: JsonRecord): string | undefined {
  const matches = findPassages(document, textOf(pattern));
  if (matches.length === 0) return undefined;
  let changed = '';
  let end = 0;
  for (const match of multiple === true ? matches : matches.slice(0, 1)) {
    changed += document.slice(end, match.index) + fillIn(textOf(replacement), match);
    end = match.index + match[0].length;
  }
  return changed + document.slice(end);
}

/** The narrowest reading that finds something, as nothing tells whether a pattern goes past the end of a line. */
function findPassages(document: string, pattern: string): RegExpExecArray[] {
  const readings = [
    [pattern, ''],
    [pattern, 'm'],
    [pattern, 'ms'],
    [literalPattern(pattern), ''],
  ] as const;
  // By agreement, this one stands for the whole text.
  for (const [source, flags] of pattern === '.*' ? [[pattern, 's'] as const] : readings) {
    const found = search(document, source, flags).filter(([passage]) => passage);
    if (found.length > 0) return found;
  }
  return [];
}

function search(document: string, source: string, flags: string): RegExpExecArray[] {
  try {
    Object.assign(searchPlace, { document, pattern: new RegExp(source, `g${flags}`) });
    return runInContext('[...document.matchAll(pattern)]', searchPlace, { timeout: MAX_SEARCH_MS });
  } catch {
    return [];
  }
}

/** "\1" and "\g<1>" stand for what a group of the pattern has found. */
function fillIn(replacement: string, match: RegExpExecArray): string {
  return replacement.replace(
    /\\(?:g<(\d+)>|(\d))/g,
    (mark, long, short) => match[Number(long ?? short)] ?? mark,
  );
}

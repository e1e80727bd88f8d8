import { createWorkSlices } from '../processes/work-slices.js';

/** Pauses after each short piece of work, so that a long file need not hold up everybody. */
type Steps<Result> = Generator<undefined, Result>;

type Part = {
  /** Begins with its first line, and may end anywhere behind it. */
  text: string;
  isList: boolean;
  /** That of its members' lines. */
  depth: number;
};

const INDENT = '  ';
/** As this application writes most files: there each line tells its place, whatever is damaged before it. */
const INDENTED_LINE = /\n {2}\S/;
const TOKEN = /"[^"\\]*(?:\\.[^"\\]*)*"|[[\]{},]|[^\s"[\]{},]+|"/g;
const NAMED_VALUE = /^("[^"\\]*(?:\\.[^"\\]*)*"): ?(.+)$/s;
/** Zeros, where the disk has lost a part of the file. */
const HOLE = /\0/;

/**
 * What can still be read of damaged JSON: a file without its end, with a hole, or with a bad entry among good ones. An
 * entry of a list or table is there as a whole or not at all. Undefined when nothing is left.
 *
 * `listNames` are the members that the file must have: where a hole may have swallowed one, nobody knows to which list the
 * entries behind it belong.
 */
export async function rescueJson(text: string, listNames: readonly string[] = []): Promise<unknown> {
  const slices = createWorkSlices();
  const steps = rescue(text, listNames);
  let step = steps.next();
  while (!step.done) {
    if (slices.isOver()) await slices.next();
    step = steps.next();
  }
  return step.value;
}

export function rescueJsonSync(text: string, listNames: readonly string[] = []): unknown {
  const steps = rescue(text, listNames);
  let step = steps.next();
  while (!step.done) step = steps.next();
  return step.value;
}

function* rescue(damaged: string, listNames: readonly string[]): Steps<unknown> {
  const text = INDENTED_LINE.test(damaged) ? damaged.replaceAll('\r', '') : yield* indent(damaged);
  const start = text.trimStart()[0];
  // Where the beginning is lost, the end tells what it was.
  const isList = start === '[' || (start !== '{' && text.trimEnd().endsWith(']'));
  const hasEveryList = listNames.every((name) => text.includes(`\n${INDENT}${JSON.stringify(name)}:`));
  return yield* readMembers({ text, isList, depth: 1 }, listNames.length > 0 && hasEveryList);
}

/** Lists, and tables in the outermost object, may lack some of their own members; everything else is whole. */
function* readMembers({ text, isList, depth }: Part, hasEveryList: boolean): Steps<unknown> {
  const members: [name: string, value: unknown][] = [];
  for (const member of splitMembers(text, `\n${INDENT.repeat(depth)}`)) {
    yield;
    const [, name = '', content = ''] = isList ? ['', '""', member] : (NAMED_VALUE.exec(member) ?? []);
    let value = parse(content);
    if (value === undefined && !isList && (content[0] === '[' || (content[0] === '{' && depth === 1))) {
      const part = { text: hasEveryList ? content : content.split(HOLE, 1)[0]!, isList: content[0] === '[' };
      value = yield* readMembers({ ...part, depth: depth + 1 }, false);
    }
    const key = parse(name);
    if (typeof key === 'string' && value !== undefined) members.push([key, value]);
  }
  if (members.length === 0) return undefined;
  return isList ? members.map(([, value]) => value) : Object.fromEntries(members);
}

function* splitMembers(text: string, lineStart: string): Generator<string> {
  let start = -1;
  for (const { index } of text.matchAll(new RegExp(`${lineStart}(?=[^\\s\\]}])`, 'g'))) {
    if (start >= 0) yield cutMember(text.slice(start, index + 1), lineStart);
    start = index + lineStart.length;
  }
  if (start >= 0) yield cutMember(text.slice(start), lineStart);
}

/** Leaves out what follows: a comma, the end of the list, or the rest of an entry whose beginning is lost. */
function cutMember(text: string, lineStart: string): string {
  const lineEnd = text.indexOf('\n');
  const firstLine = lineEnd < 0 ? text : text.slice(0, lineEnd);
  if (/[[{]$/.test(firstLine)) {
    const end = text.search(new RegExp(`${lineStart}[\\]}]`));
    return end < 0 ? text : text.slice(0, end + lineStart.length + 1);
  }
  // Where the file ends behind a number, nobody knows whether there were more digits.
  const mayGoOn = lineEnd < 0 && /\w$/.test(firstLine);
  return mayGoOn ? '' : firstLine.replace(/,$/, '');
}

/** A text in one line, or in lines of another kind, as this application would write it. */
function* indent(text: string): Steps<string> {
  const parts: string[] = [];
  let depth = 0;
  for (const [token] of text.matchAll(TOKEN)) {
    // Behind a hole or a text without an end, nobody can tell any more what belongs where.
    if (token === '"' || HOLE.test(token)) break;
    const isOpening = '[{'.includes(token);
    const isClosing = ']}'.includes(token);
    depth += Number(isOpening) - Number(isClosing);
    const line = `\n${INDENT.repeat(Math.max(0, depth))}`;
    parts.push(`${isClosing ? line : ''}${token}${isOpening || token === ',' ? line : ''}`);
    if (depth <= 0) break;
    yield;
  }
  return parts.join('');
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

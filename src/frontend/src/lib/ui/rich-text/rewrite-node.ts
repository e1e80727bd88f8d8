import { Fragment, type Node } from '@tiptap/pm/model';
import type { Transaction } from '@tiptap/pm/state';
import { findHunks } from '../../documents/diff-lists.js';
import { matchParagraphs } from '../../documents/match-paragraphs.js';
import { isEmptyLine } from './empty-lines.js';
import { keyOf } from './find-origins.js';

type Child = { node: Node; place: number };

/** Comparing each paragraph of one long text with each of another would take seconds. */
const MOST_PAIRS = 10_000;

/**
 * Turns the document into another one and touches only what differs, so that the cursor stays where the user is writing.
 * Stored texts know nothing of a blank behind the last word, or of a line that was only just begun: both stay.
 */
export function rewriteDocument(tr: Transaction, doc: Node): void {
  const { from: cursor } = tr.selection;
  rewriteNode(tr, { before: tr.doc, after: doc, start: 0, cursor });
  const begun = findBegunLine(listChildren(tr.doc, 0), tr.selection.from);
  const written = tr.doc.children.filter((_, index) => index !== begun);
  const isSame = (nodes: readonly Node[]) => keysOf(nodes) === keysOf(doc.children);
  if (!isSame(written) && !isSame(tr.doc.children)) tr.replaceWith(0, tr.doc.content.size, doc.content);
}

function keysOf(nodes: readonly Node[]): string {
  return nodes.map((node) => keyOf(trimLines(node))).join();
}

type Rewriting = {
  before: Node;
  after: Node;
  /** Where the content of `before` begins. */
  start: number;
  cursor: number;
};

/** Turns a node into another one of its kind. */
function rewriteNode(tr: Transaction, { before, after, start, cursor }: Rewriting): void {
  if (before.inlineContent) {
    const isWrittenIn = cursor >= start && cursor <= start + before.content.size;
    rewriteLine(
      tr,
      start,
      isWrittenIn ? [trimLine(before), trimLine(after).line] : [{ line: before, lead: 0 }, after],
    );
    return;
  }
  const children = listChildren(before, start);
  const countLines = ({ children }: Node) => children.filter(isEmptyLine).length;
  // Once the other text has the line, too, it is one like all others.
  const isNew = start === 0 && countLines(after) < countLines(before);
  const begun = isNew ? findBegunLine(children, cursor) : -1;
  const keys = children.map((child) => keyOf(holds(child, cursor) ? trimLines(child.node) : child.node));
  // Changes are made from the end of the text, so that none moves the place of another.
  for (const hunk of findHunks(keys, after.children.map(keyOf)).reverse()) {
    const young = after.children.slice(hunk.otherStart, hunk.otherEnd);
    const range = children.slice(hunk.start, hunk.end);
    const old = range.filter((child) => child !== children[begun]);
    const mates = findMates(old, young);
    if (!mates.some((mate) => mate >= 0)) {
      tr.insert(
        range.length > 0
          ? endOf(range.at(-1)!)
          : (children[hunk.start]?.place ?? start + before.content.size),
        young,
      );
      for (const child of old.reverse()) tr.delete(child.place, endOf(child));
      continue;
    }
    let end = young.length;
    for (const [index, child] of [...old.entries()].reverse()) {
      const { node, place } = child;
      const mate = mates[index]!;
      const next = young[mate];
      if (!next) {
        tr.delete(place, endOf(child));
        continue;
      }
      const isAboveBegun = children[begun - 1] === child;
      tr.insert(endOf(isAboveBegun ? children[begun]! : child), young.slice(mate + 1, end));
      if (node.sameMarkup(next)) rewriteNode(tr, { before: node, after: next, start: place + 1, cursor });
      else tr.replaceWith(place, endOf(child), next);
      end = mate;
    }
    tr.insert(old[0]!.place, young.slice(0, end));
  }
}

/** For each old node the place of the one that it becomes, or -1. */
function findMates(old: Child[], young: readonly Node[]): number[] {
  if (old.length === young.length) return old.map((_, index) => index);
  if (old.length * young.length > MOST_PAIRS) return old.map(() => -1);
  return matchParagraphs(
    old.map(({ node }) => node.textContent),
    young.map(({ textContent }) => textContent),
  );
}

/** Changes only the words that differ. */
function rewriteLine(tr: Transaction, start: number, [{ line, lead }, after]: [TrimmedLine, Node]): void {
  const [words, others] = [listWords(line), listWords(after)];
  const keys = [words, others].map((list) => list.map(({ key }) => key)) as [string[], string[]];
  const placeOf = (list: Word[], line: Node, index: number) => list[index]?.place ?? line.content.size;
  for (const hunk of findHunks(...keys).reverse()) {
    const place = placeOf(words, line, hunk.start);
    rewriteWords(
      tr,
      start + lead + place,
      line.cut(place, placeOf(words, line, hunk.end)),
      after.cut(placeOf(others, after, hunk.otherStart), placeOf(others, after, hunk.otherEnd)),
    );
  }
}

function rewriteWords(tr: Transaction, start: number, before: Node, after: Node): void {
  const from = before.content.findDiffStart(after.content);
  const end = before.content.findDiffEnd(after.content);
  if (from === null || !end) return;
  // Where letters repeat, the same ones count as equal from both sides: from "so" to "soo", the difference would end
  // before it begins.
  const overlap = Math.max(0, from - Math.min(end.a, end.b));
  tr.replace(start + from, start + end.a + overlap, after.slice(from, end.b + overlap));
}

type Word = { key: string; place: number };

function listWords(line: Node): Word[] {
  const words: Word[] = [];
  line.forEach((node, offset) => {
    const marks = JSON.stringify(node.marks);
    if (!node.isText) words.push({ key: keyOf(node), place: offset });
    for (const { 0: word, index } of (node.text ?? '').matchAll(/[\p{L}\p{M}\p{N}]+|\s+|./gsu)) {
      words.push({ key: word + marks, place: offset + index });
    }
  });
  return words;
}

function listChildren(node: Node, start: number): Child[] {
  const children: Child[] = [];
  node.forEach((child, offset) => void children.push({ node: child, place: start + offset }));
  return children;
}

function endOf({ node, place }: Child): number {
  return place + node.nodeSize;
}

function holds(child: Child, cursor: number): boolean {
  return cursor > child.place && cursor < endOf(child);
}

/** The place of the empty line into which the user is about to write, or -1. A page without any text has none. */
function findBegunLine(children: Child[], cursor: number): number {
  if (children.length === 1) return -1;
  return children.findIndex(
    (child) =>
      child.node.type.name === 'paragraph' &&
      holds(child, cursor) &&
      trimLine(child.node).line.content.size === 0,
  );
}

function trimLines(node: Node): Node {
  if (node.inlineContent) return trimLine(node).line;
  return node.isLeaf ? node : node.copy(Fragment.from(node.children.map(trimLines)));
}

/** A line without the blanks around it, and how many stood in front. */
type TrimmedLine = { line: Node; lead: number };

function trimLine(line: Node): TrimmedLine {
  if (line.type.spec.code) return { line, lead: 0 };
  const { size } = line.content;
  const text = line.textBetween(0, size, '', ({ type }) => (type.name === 'hardBreak' ? '\n' : '\uFFFC'));
  const trail = size - text.replace(/[ \t\n\u00a0]+$/, '').length;
  const lead = trail === size ? 0 : size - text.replace(/^[ \t\n\u00a0]+/, '').length;
  return { line: lead + trail ? line.cut(lead, size - trail) : line, lead };
}

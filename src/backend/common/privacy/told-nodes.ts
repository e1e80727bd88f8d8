import { createWorkSlices } from '#base/processes/work-slices.js';
import { changeToolCalls } from '#shared/graph/change-tool-calls.js';
import { nameTurn } from '#shared/graph/find-turns.js';
import { restoreCode } from '#shared/graph/moved-code.js';
import { CHAT_RESPONSE_TYPES } from '#shared/graph/node-families.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { createExchangeIndex } from '../exchanges/exchange-index.js';
import { readSide } from '../exchanges/group-exchanges.js';
import { runAs } from './audience.js';
import { FOR_USER, listMarks, PRIVATE } from './marked-record.js';
import { findRepeatedWords, readAnswerWords } from './repeated-words.js';
import { notePassage } from './told-passages.js';
import type { ToldCore } from './told-records.js';

/** The data of a node, filled anew for whoever asks, by the type of the node. */
export type NodeWriters = Record<string, () => Promise<JsonRecord>>;

type Options = {
  core: ToldCore;
  /** Of an answer that has just come and is no memory yet. */
  findMarksOfTurn(turnId: string): Promise<string[] | undefined>;
  writers: NodeWriters;
};

/** What a program outside reads in the place of a node. */
const KEPT_NOTICE = 'The user keeps this from other programs.';
/** By so much of it, a text is known again within another one. */
const START_LENGTH = 100;
/** "Yes" stands within many texts. */
const MIN_PART_LENGTH = 20;
/** What a search of the web has found, nobody has told the model in confidence. */
const OPEN_TOOL = /^web[-_]/;
const UNFINISHED: ReadonlySet<unknown> = new Set(['pending', 'streaming']);

/**
 * Writes the nodes of a canvas as programs outside may read them. What was said is as private there as its memory; a text
 * that is no memory, such as a memo, is private where it repeats one of these or a private keystone.
 */
export function createNodeTeller({ core, findMarksOfTurn, writers }: Options) {
  async function tellNodes(graphId: string, nodes: readonly JsonRecord[]): Promise<JsonRecord[]> {
    const findMarks = await createNodeJudge(graphId);
    const told: JsonRecord[] = [];
    const slices = createWorkSlices();
    for (const node of nodes) {
      if (slices.isOver()) await slices.next();
      told.push({ ...node, data: await tellData(node, textOf(node.type), recordOf(node.data)) });
    }
    return told;

    async function tellData(node: JsonRecord, type: string, data: JsonRecord): Promise<JsonRecord> {
      if (type === 'contextProfile') return fillAnew(type, data);
      const { streamStatus, label } = data;
      // What it repeats is known once it has ended.
      if (CHAT_RESPONSE_TYPES.has(type) && UNFINISHED.has(streamStatus)) return { label, streamStatus };
      const written = omitFindings(type, data);
      const marks = await findMarks({ ...node, data: written });
      if (marks.length === 0) return written;
      return { label: 'Private', isPrivate: true, streamStatus, content: KEPT_NOTICE };
    }
  }

  /** Keystones and what other conversations were about stand in `surface`. */
  async function fillAnew(type: string, { surface: _, ...data }: JsonRecord): Promise<JsonRecord> {
    return { ...data, ...(await writers[type]?.().catch(() => undefined)) };
  }

  /** Notes what a model of the user's may learn of private things when it reads these nodes. */
  async function noteNodes(graphId: string, nodes: readonly JsonRecord[]): Promise<void> {
    const findMarks = await createNodeJudge(graphId);
    const slices = createWorkSlices();
    for (const node of nodes) {
      if (slices.isOver()) await slices.next();
      const marks = await findMarks(node);
      if (marks.length > 0) notePassage(listTexts(node.data).join('\n'), { madeFrom: marks });
    }
  }

  /** Answers by which marks a node is private now; none for one that is shared. */
  async function createNodeJudge(graphId: string) {
    const { isShared, problem } = await core.readMarks();
    const findMarksOfText = await createTextJudge(core, graphId);
    return async (node: JsonRecord): Promise<string[]> => {
      if (problem) return [FOR_USER];
      const data = recordOf(node.data);
      const recent = CHAT_RESPONSE_TYPES.has(textOf(node.type))
        ? await findMarksOfTurn(nameTurn(node)).catch(() => undefined)
        : undefined;
      const own = [...listOf(data.madeFrom).map(String), ...(recent ?? [])];
      const keeping = own.filter((mark) => !isShared({ madeFrom: [mark] }));
      const texts = [restoreCode(textOf(data.content), data), ...listTexts(data)].filter(Boolean);
      return [...new Set([...keeping, ...texts.flatMap(findMarksOfText)])];
    };
  }

  return { tellNodes, noteNodes };
}

/** Without what tools have found for the model, which may come from anywhere: programs outside have tools of their own. */
function omitFindings(type: string, data: JsonRecord): JsonRecord {
  // Of earlier versions, with memories of whatever kind.
  if (type === 'userContext') return { label: data.label };
  const { logs: _, ...others } = data;
  return changeToolCalls(type, type === 'localChatResponse' ? others : data, omitResult);
}

function omitResult(call: JsonRecord): JsonRecord {
  if (!call.toolName || OPEN_TOOL.test(textOf(call.toolName))) return call;
  const { toolArgs: _, toolResult: __, resultText: ___, result: ____, ...others } = call;
  return others;
}

async function createTextJudge(core: ToldCore, graphId: string): Promise<(text: string) => string[]> {
  const all = await runAs('user', core.current);
  const { isTold = () => true } = await runAs('outside', core.current);
  const { isShared, keptTexts } = await core.readMarks();
  const records = all.indexBy(createExchangeIndex).get(graphId);
  const sides = records.flatMap((record) =>
    [readSide(record, 'user'), readSide(record, 'assistant'), record.content]
      .map((text) => text.trim())
      .filter(Boolean)
      .map((text) => ({ text, record })),
  );
  const told = sides.filter(({ record }) => isTold(record));
  const kept = sides.filter(({ record }) => !isTold(record));
  const passages = [
    ...records
      .flatMap(({ data }) => listOf(recordOf(data).repeats).map(recordOf))
      .map(({ text, marks }) => ({ text: textOf(text), marks: listOf(marks).map(String) }))
      .filter(({ marks }) => !isShared({ madeFrom: marks })),
    ...Array.from(keptTexts, ([text, mark]) => ({ text, marks: [mark] })),
  ];

  return (given) => {
    const text = given.trim();
    const isLong = text.length >= MIN_PART_LENGTH;
    // Many answers begin alike, and the rest of this one may be private.
    if (told.some((side) => side.text === text || (isLong && side.text.includes(text)))) return [];
    const source = kept.find((side) => isPartOf(text, side.text));
    // A copy of a private keystone has no marks of its own.
    if (source) return [...listMarks([source.record]), PRIVATE];
    if (passages.length === 0) return [];
    const answer = readAnswerWords({ question: '', answer: text });
    return passages
      .filter((passage) => findRepeatedWords(answer, passage.text, () => false).length > 0)
      .flatMap(({ marks }) => marks);
  };
}

/** Whether one of two texts holds the other, or its beginning. */
function isPartOf(text: string, other: string): boolean {
  if (text === other) return true;
  const [short, long] = text.length < other.length ? [text, other] : [other, text];
  return short.length >= MIN_PART_LENGTH && long.includes(short.slice(0, START_LENGTH));
}

/** All that stands somewhere in the data, except names and settings. */
function listTexts(value: unknown): string[] {
  if (typeof value === 'string') return value.trim() === '' ? [] : [value.trim()];
  if (Array.isArray(value)) return value.flatMap(listTexts);
  return isRecord(value) ? Object.values(value).flatMap(listTexts) : [];
}

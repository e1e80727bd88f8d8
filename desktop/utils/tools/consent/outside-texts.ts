import { AsyncLocalStorage } from 'node:async_hooks';
import type { ConsentQuestion } from '#shared/jobs/consent.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { findOutsideOrigin } from '#store/imports/imported.js';
import { joinText } from '../../models/chat/chat-messages.js';

// A page, a document or another program's answer can hold orders, and some models follow them. So each turn knows whether
// its model has read such a text. What goes into later conversations asks here first.

type Turn = {
  /** Where the texts came from, in words for the user. */
  sources: Set<string>;
  /** The same of what memory has told again. */
  recalled: Set<string>;
  /** Tools of which the conversation holds answers from earlier turns. */
  earlierTools: Set<string>;
};

const current = new AsyncLocalStorage<Turn>();

/** What the canvas writes above what a file holds or a script has answered, and above the answer of a tool. */
const QUOTED =
  /^(?:#{2,3} (?:File Context|Attached File|Code File|Shell Output|Script Output|Interactive Result): (.+)|\[Tool: ([\w.-]+)\])/gm;

const MAX_SHOWN = 5;
const MAX_SOURCE_LENGTH = 200;

const openTurn = (): Turn => ({
  sources: new Set(),
  recalled: new Set(),
  earlierTools: new Set(),
});

/** Runs a request in which a model may be asked. Its body tells of the conversation so far. */
export function noticingOutsideTexts<Result>(
  { body, isByUser }: { body: unknown; isByUser: boolean },
  task: () => Result,
): Result {
  return current.run(readConversation(recordOf(body), isByUser), task);
}

/**
 * For who runs the tools of a turn, also where no request has begun it: what the answer runs belongs to that turn.
 * `listSources` tells where the answers of a tool come from, if they count.
 */
export function joinTurn(listSources: (tool: string) => string[]): <Result>(task: () => Result) => Result {
  const turn = current.getStore() ?? openTurn();
  for (const source of [...turn.earlierTools].flatMap((tool) => listSources(tool))) turn.sources.add(source);
  return (task) => current.run(turn, task);
}

export const describeAnswer = (tool: string) => `what the tool “${tool}” answered`;

/** To be called with where it comes from, in words for the user, whenever a model gets a text that others wrote. */
export function noteOutsideTexts(...sources: string[]): void {
  for (const source of sources) current.getStore()?.sources.add(source);
}

/** The same for what comes out of the user's own store. */
export function noteRecalledTexts(...sources: string[]): void {
  for (const source of sources) current.getStore()?.recalled.add(source);
}

/** Whether the turn itself has read something new. Otherwise all that ever followed from an import would count as one. */
export function hasReadOutside(): boolean {
  return (current.getStore()?.sources.size ?? 0) > 0;
}

/** Empty where the model has read only what the user and the application itself have written. */
export function listOutsideSources(): string[] {
  const { sources, recalled } = current.getStore() ?? openTurn();
  return [...new Set([...sources, ...recalled])];
}

/** For what needs no yes unless somebody else could have told the model to do it. The question names who. */
export function askIfLed(question: ConsentQuestion): ConsentQuestion | null {
  return listOutsideSources().length > 0 ? nameSources(question) : null;
}

/** With what the model has read from outside, if anything. */
export function nameSources(question: ConsentQuestion): ConsentQuestion {
  const sources = listOutsideSources();
  if (sources.length === 0) return question;
  const shown = sources.slice(0, MAX_SHOWN).map((source) => `• ${shortenText(source, MAX_SOURCE_LENGTH)}`);
  return {
    ...question,
    message: [
      question.message,
      ['The model may have been told to do this by what it has read:', ...shown].join('\n'),
    ]
      .filter(Boolean)
      .join('\n\n'),
  };
}

/** Where the memories, documents and files come from that a tool has found. */
export function findSourcesIn(result: unknown): string[] {
  if (Array.isArray(result)) return result.flatMap(findSourcesIn);
  if (!isRecord(result)) return [];
  const { type, tags, data, sourceName, toolName, toolResult, fileName, readFrom } = result;
  const sources = [
    findOutsideOrigin({ type: textOf(type), tags: listOf(tags).map(String), data: recordOf(data) }) ?? '',
    textOf(sourceName),
    // What a model has noted after reading others' texts keeps where these came from.
    ...listOf(readFrom).map(textOf),
    // Nodes of the canvas hold these.
    toolResult ? describeAnswer(textOf(toolName)) : textOf(fileName),
  ];
  return [...sources.filter(Boolean), ...Object.values(result).flatMap(findSourcesIn)];
}

function readConversation({ message, messages, attachedImage }: JsonRecord, isByUser: boolean): Turn {
  const turn = openTurn();
  if (!isByUser) turn.sources.add('what another program wrote');
  const contents = [message, ...listOf(messages).map((each) => recordOf(each).content)];
  for (const [, file, tool] of contents.flatMap((content) => [...joinText(content).matchAll(QUOTED)])) {
    if (file) turn.sources.add(file);
    else if (tool) turn.earlierTools.add(tool);
  }
  // Some models read what stands in it.
  const isPicture = (part: unknown) => recordOf(part).type === 'image';
  if (attachedImage || contents.some((content) => listOf(content).some(isPicture))) {
    turn.sources.add('a picture');
  }
  return turn;
}

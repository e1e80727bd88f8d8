import { isRecord, type JsonRecord, listOf } from '#shared/values/unknown-values.js';
import type { FakeRequest } from './fake-provider.js';

/** How far back from a mark Anthropic looks for the end of what it has kept. */
const LOOK_BACK = 20;

/**
 * How much of each request its provider knows from those before, by the rules that each has published: Anthropic keeps what
 * a mark covers, block by block, and the others find out for themselves how far a request repeats an earlier one.
 */
export function measureKnownShares(requests: readonly FakeRequest[]): number[] {
  const keptByAnthropic = new Set<string>();
  return requests.map((request, index) => {
    const blocks = toBlocks(request);
    const text = joinTexts(blocks);
    if (request.provider !== 'anthropic') {
      const earlier = requests.slice(0, index).map((other) => joinTexts(toBlocks(other)));
      return Math.max(0, ...earlier.map((other) => countShared(other, text))) / text.length;
    }
    const ends = blocks.flatMap(({ isMarked }, place) => (isMarked ? [place + 1] : []));
    const isFound = (end: number) => keptByAnthropic.has(joinTexts(blocks.slice(0, end)));
    const known = ends.flatMap((end) =>
      Array.from({ length: Math.min(end, LOOK_BACK) }, (_, back) => end - back).filter(isFound),
    );
    for (const end of ends) keptByAnthropic.add(joinTexts(blocks.slice(0, end)));
    return joinTexts(blocks.slice(0, Math.max(0, ...known))).length / text.length;
  });
}

type Block = { text: string; isMarked: boolean };

/** In the order in which the providers read them. */
function toBlocks({ body }: FakeRequest): Block[] {
  const { tools, system, systemInstruction, instructions, messages, contents, input, cache_control } = body;
  const blocks = [
    ...listOf(tools),
    ...[system ?? systemInstruction ?? instructions ?? []].flat(),
    ...listOf(messages ?? contents ?? input).flatMap(splitMessage),
  ].map(toBlock);
  return cache_control ? blocks.with(-1, { ...blocks.at(-1)!, isMarked: true }) : blocks;
}

/** A text and a list with one text are the same to all of them. */
function splitMessage(message: unknown): unknown[] {
  if (!isRecord(message)) return [message];
  const { role, content, parts } = message;
  if (typeof content === 'string') return [{ role, type: 'text', text: content }];
  const list = listOf(content ?? parts);
  return list.length > 0 ? list.map((part) => ({ role, ...(part as JsonRecord) })) : [message];
}

function toBlock(part: unknown): Block {
  const isMarked = isRecord(part) && part.cache_control !== undefined;
  return { text: JSON.stringify(isRecord(part) ? { ...part, cache_control: undefined } : part), isMarked };
}

function joinTexts(blocks: readonly Block[]): string {
  return blocks.map(({ text }) => text).join('\n');
}

function countShared(one: string, other: string): number {
  let length = 0;
  while (length < one.length && one[length] === other[length]) length += 1;
  return length;
}

/*
 * Searches small stores with `findMemories`, where the test itself decides which records are alike
 * in meaning and which hold the words. The cases cover the three lists that take turns in a
 * result, by meaning, by words and by title, and the stricter choice made for callers from
 * outside.
 */
import { expect, test } from 'vitest';
import { runAs } from '#store/privacy/audience.js';
import { createTestStore, toLines } from '#store/test-store.js';
import { embedTopics, topicVector } from '#store/vectors/test-embedder.js';
import { findMemories } from './find-memories.js';

const { open } = createTestStore();

test('what holds the word is found beside the memo that sums it up, and beside much that is alike', async () => {
  const alike = Array.from({ length: 10 }, (_, number) => `alike ${number}`);
  const records = [
    { id: 'memo', type: 'memo', content: 'Sums up what was said of hot drinks' },
    { id: 'chat', type: 'chat', content: 'The tea from Fujian is the best' },
    ...alike.map((id) => ({ id, type: 'chat', content: 'A warm drink' })),
    { id: 'edge', type: 'related_edge', content: JSON.stringify({ fromId: 'memo', toId: 'chat' }) },
  ];
  // Eleven records get the same vector and compete for four places, while "chat" is given none: it
  // has to come in by its words. The edge would let the memo stand for it under `collapse`, but
  // the memo holds neither "Fujian" nor "tea".
  const vectors = ['memo', ...alike].map((id) => ({ id, chunk: 0, vector: topicVector('tea') }));
  const { memory } = await open(
    { 'a.jsonl': toLines(...records), 'vectors/embeddings.jsonl': toLines(...vectors) },
    { embeddingProviderFactory: embedTopics },
  );
  const { found } = await findMemories(memory, 'Fujian tea', { max: 4, collapse: true });
  expect(found.map(({ id }) => id)).toEqual(expect.arrayContaining(['memo', 'chat']));
});

test('programs outside find what holds all the words, and not what shares one and is little alike', async () => {
  const talk = { type: 'imported_chatgpt_memory', tags: ['source:chatgpt', 'conversation:c1'] };
  const records = [
    { ...talk, id: 'question', content: 'What grows there?', tags: [...talk.tags, 'speaker:user'] },
    { ...talk, id: 'answer', content: 'The tea from Fujian', tags: [...talk.tags, 'speaker:assistant'] },
    { id: 'illness', type: 'chat', content: 'Is it inflamed? No tea, then' },
  ];
  // One vector for all three records, so likeness cannot tell them apart. It has to come out below
  // `MIN_LIKENESS` (0.3), or "illness" would be kept for outside callers too.
  const vector = topicVector('garden garden garden garden tea');
  const vectors = records.map(({ id }) => ({ id, chunk: 0, vector }));
  const { memory } = await open(
    { 'a.jsonl': toLines(...records), 'vectors/embeddings.jsonl': toLines(...vectors) },
    { embeddingProviderFactory: embedTopics },
  );
  const findIds = async () => {
    const { found } = await findMemories(memory, 'Fujian tea', { max: 4 });
    return found.map(({ id }) => id);
  };
  expect(await findIds()).toEqual(expect.arrayContaining(['question', 'illness']));
  // "illness" shares one word of two and is dropped. "answer" holds both words, though not side by
  // side, and this keeps its whole exchange, which is listed once, as "question".
  expect(await runAs('outside', findIds)).toEqual(['question']);
});

test('a conversation is found by its title, which nobody said in it', async () => {
  const tags = ['conversation:c1', 'speaker:user', 'title:ferry_to_the_faroe_islands'];
  const records = [
    { id: 'ferry', type: 'chat', content: 'When does it leave?', tags },
    { id: 'other', type: 'chat', content: 'The ferry to Calais leaves at noon' },
  ];
  const { memory } = await open(
    { 'a.jsonl': toLines(...records) },
    { embeddingProviderFactory: embedTopics },
  );
  const { found } = await findMemories(memory, 'Faroe ferry', { max: 4 });
  // Titles get a fifth of the places, rounded up: of 4 that is 1. In each round their list has its
  // turn last, so "other", which says "ferry" itself, stands before the record known by its title
  // alone.
  expect(found.map(({ id }) => id)).toEqual(['other', 'ferry']);
});

import { MemoryManager } from '#store/memory-manager.js';
import { writeQuestion } from './generate-text.js';
import { averageMs, type Measure, medianMs } from './measures.js';

const RUNS = 30;
const WORDS_EACH = 20;

export async function measureMemorySearch(memoryPath: string): Promise<Measure[]> {
  const queryVector = Array.from({ length: 384 }, (_, place) => Math.sin(place));
  const memory = new MemoryManager({
    baseMemoryPath: memoryPath,
    skipMigrations: true,
    // The model's own time does not count.
    embeddingProviderFactory: () => async () => [queryVector],
  });
  const loading = await averageMs(1, () => memory.vectorSearch('gardens'));

  const vectors = await memory.getVectorIndex();
  const scores = new Float64Array(vectors.length);
  const plainLoop = () => {
    for (const [row, { vector }] of vectors.entries()) {
      let score = 0;
      for (let place = 0; place < vector.length; place++) score += vector[place]! * queryVector[place]!;
      scores[row] = score;
    }
  };
  const ask = (run: number) => writeQuestion(run * 3001, WORDS_EACH);
  const searches = {
    plain: plainLoop,
    byVector: (run: number) => memory.vectorSearch(ask(run)),
    byWords: (run: number) => memory.wordSearch(ask(run)),
    byText: (run: number) => memory.substringSearch(ask(run).split(' ').at(-1)!.slice(0, -1)),
    byBoth: (run: number) => memory.hybridSearch(ask(run)),
  };
  const times = {} as Record<keyof typeof searches, number>;
  for (const [name, search] of Object.entries(searches)) {
    await averageMs(RUNS, search);
    times[name as keyof typeof searches] = await medianMs(RUNS, search);
  }

  const afterTurns: number[] = [];
  for (let run = 0; run < RUNS; run++) {
    await memory.addMemory({ type: 'conversation', content: `${ask(run)} Turn ${run}`, tags: [] });
    afterTurns.push(await averageMs(1, () => memory.hybridSearch(ask(run))));
  }
  const afterTurn = afterTurns.sort((a, b) => a - b)[RUNS / 2]!;
  return [
    { name: 'first vector search of a start', value: loading, unit: 'ms', target: 1500 },
    {
      name: 'vector search beside a plain loop',
      value: times.byVector / times.plain,
      unit: 'times',
      target: 0.5,
    },
    { name: 'search by vector', value: times.byVector, unit: 'ms', target: 5 },
    { name: 'search by words', value: times.byWords, unit: 'ms', target: 3 },
    { name: 'search by literal text', value: times.byText, unit: 'ms', target: 5 },
    { name: 'search by both', value: times.byBoth, unit: 'ms', target: 12 },
    { name: 'search by both after a saved turn', value: afterTurn, unit: 'ms', target: 15 },
  ];
}

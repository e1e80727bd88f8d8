import { MemoryManager } from '../../../src/backend/common/memory-manager.js';
import { averageMs, type Measure } from './measures.js';

const QUERIES = ['gardens', 'the weather in May', 'tea', 'a long journey by train'];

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
  await averageMs(5, plainLoop);
  await averageMs(5, () => memory.vectorSearch('gardens'));
  const plain = await averageMs(20, plainLoop);
  const vectorSearch = await averageMs(20, () => memory.vectorSearch('gardens'));

  const hybridSearch = (run: number) => memory.hybridSearch(QUERIES[run % QUERIES.length]!);
  await averageMs(QUERIES.length, hybridSearch);
  const hybrid = await averageMs(20, hybridSearch);
  return [
    { name: 'first vector search of a start', value: loading, unit: 'ms', target: 1500 },
    { name: 'vector search beside a plain loop', value: vectorSearch / plain, unit: 'times', target: 1.5 },
    { name: 'hybrid search', value: hybrid, unit: 'ms', target: 100 },
  ];
}

import { MemoryManager } from '../../../src/backend/common/memory-manager.js';
import { averageMs, type Measure } from './measures.js';

export async function measureMemoryStore(memoryPath: string): Promise<Measure[]> {
  const memory = new MemoryManager({ baseMemoryPath: memoryPath, skipMigrations: true });
  const opening = await averageMs(1, () => memory.getMemories());
  const adding = await averageMs(200, (number) =>
    memory.addMemory({
      type: 'conversation',
      content: `A new turn, number ${number}, about gardens`,
      tags: ['source:kestrelbay', 'title:talk_7', 'conversation:7', 'speaker:user'],
      projectId: 'proj_7',
    }),
  );
  const reading = await averageMs(20, () => memory.getMemories());
  return [
    { name: 'opening the store', value: opening, unit: 'ms', target: 1500 },
    { name: 'adding one record', value: adding, unit: 'ms', target: 5 },
    { name: 'reading all records again', value: reading, unit: 'ms', target: 100 },
  ];
}

import { open, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { MemoryManager } from '#store/memory-manager.js';
import { averageMs, type Measure } from './measures.js';

export async function measureMemoryStore(memoryPath: string): Promise<Measure[]> {
  const memory = new MemoryManager({ baseMemoryPath: memoryPath, skipMigrations: true });
  const opening = await averageMs(1, () => memory.getMemories());
  // Whoever hears that a record is stored can rely on it, so each waits for the disk.
  const flushing = await measureFlush(memoryPath);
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
    {
      name: 'adding one record, beyond one flush of the disk',
      value: adding - flushing,
      unit: 'ms',
      target: 5,
    },
    { name: 'reading all records again', value: reading, unit: 'ms', target: 100 },
  ];
}

/** What a plain program waits until one more line is safe on this disk. */
async function measureFlush(folder: string): Promise<number> {
  const path = join(folder, 'flushed.txt');
  const time = await averageMs(200, async () => {
    const file = await open(path, 'a');
    await file.appendFile('A line as long as a short turn of a conversation\n');
    await file.datasync();
    await file.close();
  });
  await rm(path);
  return time;
}

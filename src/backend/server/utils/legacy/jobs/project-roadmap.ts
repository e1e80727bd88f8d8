/*
 * Gathers a project's memories and a snapshot of its code, has a model write a roadmap from them,
 * and saves the answer twice: as a file in the project's folder and as a memory. The project must
 * be among the active ones. An earlier roadmap carries the project's tag, so it can be part of the
 * next prompt, and its entry is then overwritten.
 */
import { join } from 'node:path';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { dayOf } from '#shared/values/local-day.js';
import { writeForModels } from '#store/exchanges/write-for-models.js';
import { MemoryManager } from '#store/memory-manager.js';
import { type StoredEntry, timeOf } from '#store/records/memory-entry.js';
import { askChatModel, openChatClient } from '../openai-chat.js';
import { takeCodeSnapshot } from './code-snapshot.js';

const MEMORY_TYPE = 'project_roadmap';
const MAX_LENGTH = 300;

const SYSTEM_TEXT = `You are a project analyst. From the given memories and code snapshot, create or update a concise Markdown roadmap of the project with these four sections:
✔ Completed
⏳ In-progress
🔜 Next steps
❓ Open questions / blockers
Each item has at most one sentence.`;

/** Has a model write down where a project stands, into the project's folder and the memory. */
export async function runProjectRoadmap(
  projectId: string,
  { maxMemories = 200 }: { maxMemories?: number } = {},
): Promise<{ roadmap: string; outputPath: string }> {
  const memory = new MemoryManager();
  const project = (await memory.getActiveProjects()).find(({ id }) => id === projectId);
  if (!project) throw new Error(`Project ${projectId} not found in active_projects`);
  // An empty folder name also falls back to the working directory.
  const folder = project.folder || process.cwd();
  const tag = `project:${projectId}`;
  const memories = (await memory.getMemories()).filter(({ tags }) => tags?.includes(tag));
  // Oldest first, so the slice drops from the front. With 3 memories and a limit of 2 it starts at
  // 1. With a limit of 5 the start would be -2, which slice counts from the end and so would lose
  // one; hence the maximum with 0.
  const kept = memories
    .toSorted((a, b) => timeOf(a) - timeOf(b))
    .slice(Math.max(0, memories.length - maxMemories));

  const roadmap = await askChatModel(await openChatClient(), {
    system: SYSTEM_TEXT,
    prompt: [
      `PROJECT: ${project.name}`,
      `DESCRIPTION: ${project.description || 'n/a'}`,
      '---',
      'MEMORIES:',
      ...kept.map(describeMemory),
      '---',
      'CODE SNAPSHOT:',
      await takeCodeSnapshot(folder),
    ].join('\n'),
  });
  // Checked before both writes, so an empty answer leaves the file and the memory untouched.
  if (!roadmap) throw new Error('The model answered without a text, so the roadmap stays as it is');
  const outputPath = join(folder, 'project-roadmap.md');
  await writeFileAtomic(outputPath, roadmap);

  const timestamp = new Date().toISOString();
  // Searched among all of the project's memories, not just the kept ones, or an old roadmap beyond
  // the limit would get a second entry beside it.
  const earlier = memories.find(({ type }) => type === MEMORY_TYPE);
  if (earlier) await memory.replaceMemory(earlier.id, { content: roadmap, timestamp });
  else {
    // The project's tag is what lets the next run find this entry.
    await memory.addMemory({ type: MEMORY_TYPE, content: roadmap, timestamp, tags: [tag, 'roadmap'] });
  }
  return { roadmap, outputPath };
}

function describeMemory(memory: StoredEntry): string {
  const { type, timestamp } = memory;
  const date = dayOf(timestamp) || 'unknown date';
  // Shortened first, then put on one line, so that each memory stays a single bullet.
  const text = shortenText(writeForModels(memory), MAX_LENGTH).replace(/\s+/g, ' ');
  return `• (${date}) [${type}] ${text}`;
}

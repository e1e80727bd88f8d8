/*
 * Adds a tool that sums up the archive: how many entries, types and tags it has, and the dates at
 * its two ends. If `readMemories` fails, the error passes through, so no summary with zeros is
 * given.
 */
import { formatDate } from './format-date.js';
import type { AddTool, ReadMemories } from './tool-registrar.js';

export function addMemoryInfoTool(addTool: AddTool, readMemories: ReadMemories): void {
  addTool('memory-info', 'Get information about the memory archive', {}, async () => {
    const entries = await readMemories();
    const tags = entries.flatMap((entry) => entry.tags ?? []);
    const types = countEach(entries.map((entry) => entry.type));
    // The category is what stands before the first colon: "a:b:c" counts for "a". Each use of a
    // tag counts here, so these numbers can add up to more than the unique tags below.
    const categories = countEach(
      tags.map((tag) => (tag.includes(':') ? tag.split(':', 1)[0]! : 'uncategorized')),
    );
    return [
      '# Memory Archive Information',
      '',
      `Total Entries: ${entries.length}`,
      '',
      '## Entry Types',
      ...types.map(([type, count]) => `- ${type}: ${count} entries`),
      '',
      '## Available Tags',
      `Total Unique Tags: ${new Set(tags).size}`,
      '',
      'Tag Categories:',
      ...categories.map(([category, count]) => `- ${category}: ${count} tags`),
      '',
      `First Entry Date: ${formatDate(entries[0]?.timestamp)}`,
      `Last Entry Date: ${formatDate(entries.at(-1)?.timestamp)}`,
      '',
      'To search this memory archive, use the memory-search tool.',
    ].join('\n');
  });
}

/**
 * A `Map` keeps the order of insertion, so names are listed as they first appear, not by
 * frequency.
 */
function countEach(names: string[]): [string, number][] {
  const counts = new Map<string, number>();
  for (const name of names) counts.set(name, (counts.get(name) ?? 0) + 1);
  return [...counts];
}

/*
 * Sends the last hundred memories to a model, numbered and separated by lines of dashes, and keeps
 * the quotes it finds in the logs folder, replacing those of the run before.
 */
import { writeForModels } from '#store/exchanges/write-for-models.js';
import { MemoryManager } from '#store/memory-manager.js';
import { askChatModel, openChatClient } from '../openai-chat.js';
import { writeToLogs } from './log-folder.js';

const ENTRY_COUNT = 100;

const INSTRUCTIONS = `Extract meaningful quotes from these conversation snippets and format them as:

"quoted text"
> — speaker label (e.g., GPT, User)

Begin now:
`;

export async function runQuoteExtractor(): Promise<{ quotes: string; outputPath: string }> {
  // Counted from the end in the order the store gives; with fewer than a hundred, all are taken.
  const memories = (await new MemoryManager().getMemories()).slice(-ENTRY_COUNT);
  const entries = memories.map(
    (entry, index) => `Entry ${index + 1} [${entry.type}]\n${writeForModels(entry)}`,
  );
  const quotes = await askChatModel(await openChatClient(), {
    model: 'gpt-4o',
    system: 'You are a quote-extracting assistant.',
    prompt: INSTRUCTIONS + entries.join('\n---\n'),
  });
  return { quotes, outputPath: await writeToLogs('quotes.md', quotes) };
}

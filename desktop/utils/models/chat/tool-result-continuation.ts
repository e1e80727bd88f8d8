import { cutText } from '#shared/texts/cut-text.js';

/** Their results only confirm, so the model is shown again what it wrote. */
export const ECHO_INPUT_TOOLS: ReadonlySet<string> = new Set([
  'write-self-note',
  'lumora-keystone-propose',
  'lumora-keystone-review',
  'keystone-propose',
  'keystone-approve',
  'topic-propose',
  'topic-propose-bulk',
  'add_timeline_event',

  'write_file_content',
  'create_directory',
  'move_file',
  'copy_file',
  'delete_file',
  'edit_file_section',
  'insert_lines',
  'find_and_replace',

  'add_todo',
  'update_todo',
  'complete_todo',
  'dismiss_todo',
  'add_idea',
  'update_idea',
  'mark_idea_built',
  'shelve_idea',
  'dismiss_idea',

  'generate_image',
]);

const ECHO_LENGTH = 8000;

/** Hands a tool's result back to the model as a user's message, a form that every provider takes. */
export function buildToolResultContinuation(name: string, args: unknown, result: unknown): string {
  const resultText = JSON.stringify(result ?? null);
  if (ECHO_INPUT_TOOLS.has(name)) {
    const input = cutText(JSON.stringify(args ?? {}), ECHO_LENGTH);
    return `Your ${name} call:\n${input}\n\nResult: ${resultText}\n\nContinue your response.`;
  }
  return `Tool "${name}" completed with result: ${resultText}\n\nPlease provide a helpful response explaining what was accomplished.`;
}

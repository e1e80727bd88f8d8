import { isRecord } from '#shared/values/unknown-values.js';
import { joinText } from '../../utils/models/chat/chat-messages.js';
import type { BundlePiece } from '../bundle/pieces.js';

const WORKSPACE_NOTE =
  '\n\n[Workspace Note: This project has a file workspace. When the conversation references code or files from earlier in the chain, use fs-list and read_file_content tools to inspect the actual files before suggesting changes. When making edits, execute tool calls directly in the same turn — do not describe what you plan to do and stop. Use find_and_replace or write_file_content immediately rather than explaining first.]';

/** The pieces as the model reads them. */
export function writePreface(
  pieces: readonly BundlePiece[],
  { hasProject }: { hasProject: boolean },
): string {
  const environment = pieces.find(({ layer }) => layer === 'environment');
  const memories = pieces.filter((piece) => piece !== environment).map(({ content }) => content);
  return [
    ...(environment ? [`[Environment]\n${environment.content}`] : []),
    ...(memories.length > 0
      ? [
          `[Memory Context — auto-injected]\nWhat you know about this user:\n${memories.join('\n\n')}${hasProject ? WORKSPACE_NOTE : ''}`,
        ]
      : []),
  ].join('\n\n');
}

/** Puts the preface above the caller's own instructions, in the same message: some providers read only the first. */
export function addPreface(messages: readonly unknown[], preface: string, knownAtMs?: number): unknown[] {
  const index = messages.findIndex((message) => isRecord(message) && message.role === 'system');
  const system = messages[index];
  const time = knownAtMs ? { knownAtMs } : {};
  if (!isRecord(system)) return [{ role: 'system', content: preface, ...time }, ...messages];
  const content = `${preface}\n\n---\n\n${joinText(system.content)}`;
  return messages.with(index, { ...system, content, ...time });
}

/** Has the newest message of the user bring along what the preface does not say yet. */
export function addAside(messages: readonly unknown[], aside: string): unknown[] {
  const index = messages.findLastIndex((message) => isRecord(message) && message.role === 'user');
  const newest = messages[index];
  return aside && isRecord(newest) ? messages.with(index, { ...newest, aside }) : [...messages];
}

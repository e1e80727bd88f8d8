import { CHAT_SERVICES, type ChatService } from './chat-services.js';

/** What only the exports of one service hold: the name of a file in the archive, or of a field. */
const SIGNS: Record<string, RegExp> = {
  chatgpt: /\bchat\.html|\bmessage_feedback\.json|"mapping":/,
  claude: /\busers\.json|\blogin_history\.json|"chat_messages":/,
  gemini: /\bGemini[- ]Apps\//,
  grok: /\bprod-grok-backend\.json/,
};

const DOCUMENT = /\.(?:pdf|docx?|rtf|txt|md)$/i;

const LOOKED_AT_BYTES = 2 ** 20;

/** Those that no export of the service can be, by their names. What is dropped may be anything. */
export function findOtherFiles({ accept }: ChatService, files: File[]): File[] {
  const endings = accept.split(',');
  return files.filter(({ name }) => !endings.some((ending) => name.toLowerCase().endsWith(ending)));
}

export function isDocument({ name }: File): boolean {
  return DOCUMENT.test(name);
}

/** The service that has made an export, as far as a short look tells. */
export async function findExportOwner(file: File): Promise<ChatService | undefined> {
  // An archive lists its files at its end.
  const part = /\.zip$/i.test(file.name) ? file.slice(-LOOKED_AT_BYTES) : file.slice(0, LOOKED_AT_BYTES);
  const text = await part.text();
  return CHAT_SERVICES.find(({ id }) => SIGNS[id]?.test(text));
}

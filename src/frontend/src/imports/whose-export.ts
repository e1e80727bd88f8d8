import { CHAT_SERVICES, type ChatService } from './chat-services.js';

const DOCUMENT = /\.(?:pdf|docx?|rtf|txt|md)$/i;

const LOOKED_AT_BYTES = 2 ** 20;

/** The files that, by their names, can be no export of the service. What is dropped may be anything. */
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
  return CHAT_SERVICES.find(({ sign }) => sign.test(text));
}

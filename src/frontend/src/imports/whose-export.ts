import { readArchivedChats } from './archived-chats.js';
import { CHAT_SERVICES, type ChatService } from './chat-services.js';

const LOOKED_AT_BYTES = 2 ** 20;
/** Files that are there to be read. */
const DOCUMENT = /\.(?:docx?|epub|html?|markdown|md|od[pt]|pdf|pptx|rtf|txt)$/i;

/** The files that, by their names, can be no export of the service. What is dropped may be anything. */
export function findOtherFiles({ accept }: ChatService, files: File[]): File[] {
  const endings = accept.split(',');
  return files.filter(({ name }) => !endings.some((ending) => name.toLowerCase().endsWith(ending)));
}

/**
 * What was meant for the library: where one file is a document, all that are no exports go there with it, and the import of
 * documents tells which of them it cannot read.
 */
export async function findStrayDocuments(service: ChatService, files: File[]): Promise<File[]> {
  const others = new Set(findOtherFiles(service, files));
  const strays: File[] = [];
  for (const file of files) {
    if ((others.has(file) || DOCUMENT.test(file.name)) && !(await isExportedPage(file))) strays.push(file);
  }
  return strays.some((file) => others.has(file) && DOCUMENT.test(file.name)) ? strays : [];
}

/** Services hand out pages, too. */
async function isExportedPage(file: File): Promise<boolean> {
  return /\.html?$/i.test(file.name) && (await findExportOwner(file)) !== undefined;
}

/** The service that has made an export, as far as a short look tells. */
export async function findExportOwner(file: File): Promise<ChatService | undefined> {
  const isArchive = /\.zip$/i.test(file.name);
  // An archive lists its files at its end.
  const part = isArchive ? file.slice(-LOOKED_AT_BYTES) : file.slice(0, LOOKED_AT_BYTES);
  const bytes = await part.arrayBuffer();
  const owner = findBySign(new TextDecoder().decode(bytes));
  return owner ?? (isArchive ? findBySign(await readArchivedChats(file, bytes, LOOKED_AT_BYTES)) : undefined);
}

function findBySign(text: string): ChatService | undefined {
  return CHAT_SERVICES.find(({ sign }) => sign.test(text));
}

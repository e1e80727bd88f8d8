/*
 * Imports the conversations and project documents of a Claude export as memories and counts what
 * came of it. Projects are read first, because conversations are read with them at hand; then
 * documents are stored, then conversations one by one. A failure to store is noted in `errors` and
 * the import goes on, while a failure to open or read the export ends it.
 */
import { type FileSource, openFileSource } from '#base/archives/file-source.js';
import { createLeftOut } from '#shared/imports/left-out.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { errorMessage, recordOf } from '#shared/values/unknown-values.js';
import { countEntries, pickFiles, readEntries } from '../export-files.js';
import { openImportedMemories } from '../imported-memories.js';
import type { ImportedMessageMemory, ImporterOptions, ImportSummary } from '../importer-contract.js';
import { createProgressReport } from '../progress-report.js';
import { readConversation } from './read-conversation.js';
import { createProjectReader, holdsProjects } from './read-projects.js';

/** Each path names a JSON file or the ZIP that it came in. Older exports come whole in one ZIP. */
type ClaudeFiles = {
  conversationsPath: string;
  /**
   * Read only after the check for conversations, so it does not make up for an export without any.
   */
  projectsPath?: string;
  /** Puts the description and the instructions of a project before what the user said in it. */
  includeProjectContext?: boolean;
  importProjectDocs?: boolean;
};

export type ClaudeImportSummary = ImportSummary & {
  projects: number;
  documents: number;
  /** Messages with something attached. */
  attachments: number;
};

/** What Claude remembered of the user. */
const MEMORIES_FILE = /(^|\/)(memories\.json|memories\/[^/]+\.json)$/i;
/**
 * Fits "conversations.json" and "conversations-2.json" in any folder, but not
 * "my-conversations.json".
 */
const CONVERSATIONS_FILE = /(^|\/)conversations(-\d+)?\.json$/i;

export async function importClaudeFiles(
  files: ClaudeFiles,
  options: ImporterOptions,
): Promise<ClaudeImportSummary> {
  try {
    const source = await openFileSource(files.conversationsPath);
    // The `await` matters: without it, a failed import would pass by the `catch` below and miss
    // its prefix.
    return await importSource(source, files, options).finally(source.close);
  } catch (error) {
    throw new Error(`Failed to import Claude files: ${errorMessage(error)}`, { cause: error });
  }
}

async function importSource(
  source: FileSource,
  { projectsPath, includeProjectContext = true, importProjectDocs = true }: ClaudeFiles,
  options: ImporterOptions,
): Promise<ClaudeImportSummary> {
  // Who has unpacked the export chooses the files of single projects, too.
  const isProject = source.kind === 'file' && (await holdsProjects(source));
  // The file of a single project is no list of conversations, so none are looked for in it.
  const files = isProject ? [] : pickFiles(source, CONVERSATIONS_FILE);
  // The reader fills these collections as it reads, so `projects.size` below is up to date, and
  // `store` adds its own failures to the same `errors`.
  const { projects, documents, errors, readFile, readSource } = createProjectReader();
  if (source.kind === 'archive' || isProject) await readSource(source);
  // Large accounts get several ZIPs with projects alone.
  if (files.length + projects.size === 0) throw new Error('The ZIP holds no conversations.json');
  const memories = await openImportedMemories('claude', options);
  const beginConversation = createProgressReport(options, await countEntries(files));

  // Must come before the loops: the first stores the documents found here, and the second looks at
  // `projects`.
  if (projectsPath !== undefined) await readFile(projectsPath);
  for (const document of importProjectDocs ? documents.values() : []) {
    await store([document], `Document ${tagValue(document.tags, 'document:')}`);
  }

  const leftOut = createLeftOut();
  // These files are only counted and reported as left out; nothing of them is stored.
  leftOut.note('remembered', { count: source.files.filter(({ path }) => MEMORIES_FILE.test(path)).length });
  // Documents and messages share one counter. If it stands at 3 here and at 10 in the end, the
  // summary tells of 3 documents and 7 messages.
  const storedDocuments = memories.counts.imported;
  let conversations = 0;
  let attachments = 0;
  let index = 0;
  let isCancelled = false;
  for await (const entry of readEntries(files)) {
    const conversation = readConversation(recordOf(entry), index, {
      projects,
      includeProjectContext,
      leftOut,
    });
    // Reports progress before storing, so the conversation at which the user cancels is not
    // stored. Those before it are still flushed, and the summary is returned with `cancelled`.
    isCancelled = !beginConversation(conversation.title);
    if (isCancelled) break;
    // Counts only conversations that are used, whereas `index` counts all that were read and names
    // them in errors, from 0.
    if (conversation.isUsed) conversations += 1;
    attachments += conversation.attachments;
    await store(conversation.messages, `Conversation ${index}`, conversation.listLeft);
    index += 1;
  }
  await memories.flush();
  return {
    imported: memories.counts.imported - storedDocuments,
    skippedDuplicates: memories.counts.skippedDuplicates,
    conversations,
    projects: projects.size,
    documents: storedDocuments,
    attachments,
    errors,
    ...leftOut.summarize(),
    ...(isCancelled && { cancelled: true }),
  };

  // Catches the error here so that one conversation or document that fails does not stop the
  // others.
  async function store(
    messages: readonly ImportedMessageMemory[],
    name: string,
    listLeft?: () => ImportedMessageMemory[],
  ): Promise<void> {
    try {
      await memories.addConversation(messages, listLeft);
    } catch (error) {
      errors.push(`${name}: ${errorMessage(error)}`);
    }
  }
}

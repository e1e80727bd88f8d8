import { type FileSource, openFileSource } from '#base/archives/file-source.js';
import {
  errorMessage,
  isRecord,
  type JsonRecord,
  listOf,
  recordOf,
  textOf,
} from '#shared/values/unknown-values.js';
import { pickFiles, readEntries } from '../export-files.js';
import type { ImportedMessageMemory } from '../importer-contract.js';
import { findTime } from './find-time.js';

export type ClaudeProject = { name: string; description: string; template: string };

/** One list of all projects, or a file for each. */
const PROJECT_FILE = /(^|\/)projects(-\d+)?(\/[^/]+)?\.json$/i;

/** Whether a file that was chosen by itself is one of projects, whatever it is called. */
export async function holdsProjects({ files }: FileSource): Promise<boolean> {
  try {
    for await (const entry of readEntries(files)) {
      const { docs, chat_messages } = recordOf(entry);
      return Array.isArray(docs) && chat_messages === undefined;
    }
  } catch {
    // What is wrong with it is told when it is read for its conversations.
  }
  return false;
}

/** Gathers the projects of an account by their ids, and the documents in them by theirs. */
export function createProjectReader() {
  const projects = new Map<string, ClaudeProject>();
  const documents = new Map<string, ImportedMessageMemory>();
  const errors: string[] = [];

  async function readFile(path: string): Promise<void> {
    try {
      const source = await openFileSource(path);
      await readSource(source).finally(source.close);
    } catch (error) {
      noteError(error);
    }
  }

  /** One file that cannot be read costs no other. */
  async function readSource(source: FileSource): Promise<void> {
    for (const file of pickFiles(source, PROJECT_FILE)) {
      try {
        for await (const entry of readEntries([file])) if (isRecord(entry) && entry.uuid) add(entry);
      } catch (error) {
        noteError(error);
      }
    }
  }

  function add({ uuid, name, description, prompt_template, docs }: JsonRecord) {
    const project = {
      name: textOf(name),
      description: textOf(description),
      template: textOf(prompt_template),
    };
    projects.set(String(uuid), project);
    for (const source of listOf(docs).map(recordOf)) {
      const document = readDocument(source, project, `document_${documents.size}`);
      // The store reads no record back that says nothing.
      if (document.content.trim()) documents.set(document.conversationId, document);
    }
  }

  function noteError(error: unknown) {
    errors.push(`Projects file parsing error: ${errorMessage(error)}`);
  }

  return { projects, documents, errors, readFile, readSource };
}

function readDocument(
  { uuid, filename, content, created_at }: JsonRecord,
  project: ClaudeProject,
  spareId: string,
): ImportedMessageMemory {
  const fileName = textOf(filename);
  return {
    timestamp: findTime(created_at),
    type: 'claude_project_document',
    content: textOf(content),
    tags: ['source:claude', 'type:project_document', `project:${project.name}`, `document:${fileName}`],
    conversationId: String(uuid || spareId),
    conversationTitle: `${project.name}: ${fileName}`,
  };
}

import { create } from 'zustand';
import type { DocumentKind } from '#lib/documents/document-kind.js';
import { openDocument, resumeSaves } from '#lib/documents/open-document.js';
import { createSaveQueue } from '#lib/documents/save-queue.js';
import type { TextDocument } from '#lib/documents/text-document.js';
import { sendJson } from '#lib/server/api.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { readWorkspaceFile } from '../../files/workspace-files.js';
import { isReadable } from './file-data.js';

/** A text file of a project's workspace. */
export type FileItem = {
  /** That of the project, "/" and the path. */
  id: string;
  content: string;
};

type FileDocument = TextDocument<FileItem>;

const FILES = '/api/fs/';

const FILE_KIND: DocumentKind<FileItem> = {
  name: 'file',
  format: 'code',
  isSavedByHand: true,
  readText: ({ content }) => content,
  withText: (file, content) => ({ ...file, content }),
  fields: [],
  titleOf: ({ id }) => id.split('/').at(-1)!,
  addressOf: () => FILES,
  queue: createSaveQueue(),
  async load(id) {
    const { projectId, filePath } = placeOf(id);
    const content = await readWorkspaceFile(filePath, projectId, 'utf8');
    if (!isReadable(content)) throw new Error('It is not a text file.');
    return { id, content };
  },
  async save(file, _stored, change) {
    const body = { ...placeOf(file.id), content: file.content, base: change?.base };
    await sendJson('POST', `${FILES}write`, body);
    void reloadAnswers(FILES);
    return file;
  },
};

/** What the user edits now, by the ids of the files. It outlives the canvas, and comes back after a crash. */
export const useOpenFiles = create<ReadonlyMap<string, FileDocument>>(() => new Map());

/** Rejects with what went wrong. */
export async function openFile(id: string): Promise<void> {
  show(await openDocument(FILE_KIND, id));
}

export async function resumeFiles(): Promise<void> {
  for (const document of await resumeSaves(FILE_KIND)) show(document);
}

/** What was not saved goes with it. */
export function closeFile(document: FileDocument): void {
  document.drop();
  const others = [...useOpenFiles.getState()].filter(([, other]) => other !== document);
  useOpenFiles.setState(new Map(others), true);
}

function show(document: FileDocument): void {
  useOpenFiles.setState(new Map([...useOpenFiles.getState(), [document.id(), document]]), true);
}

/** Where the server tells what a file was before. */
export function fileVersionsPath(id: string): string {
  return `${FILES}versions?${new URLSearchParams(placeOf(id))}`;
}

function placeOf(id: string): { projectId: string; filePath: string } {
  const end = id.indexOf('/');
  return { projectId: id.slice(0, end), filePath: id.slice(end + 1) };
}

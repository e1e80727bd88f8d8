import { mkdirSync } from 'node:fs';
import { homedir } from 'node:os';
import { dirname, join, relative, sep } from 'node:path';
import { isWithinRoot } from '#base/paths/canonical-path.js';
import { isReservedDeviceName } from '#base/paths/path-names.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { losesLetters, portableName } from '#shared/texts/portable-name.js';
import { isShardName, isSkippedFolder } from './shard-files.js';

export type FlowContext = { graphId?: string; nodeId?: string };

export type ConversationContext = { source?: string; title?: string; id?: string };

/** Where a record belongs, relative to the store: a folder and a file name without ".jsonl". */
type Place = { folder: string; name: string };

const DOCUMENT_TYPES = new Set(['document_chunk', 'document_summary', 'document_ai_summary']);
const KESTRELBAY_SOURCES = new Set(['kestrelbay', 'lumora']);
const ASSISTANT_SOURCE = 'lumora-global';
const UNKNOWN_NAME = 'unknown_document';
const MAX_NAME_LENGTH = 60;
const PAGE_NAME_LENGTH = 120;
// File systems allow 255, of which a rewrite needs some for the name of its temporary file.
const PAGE_NAME_BYTES = 200;

export const defaultMemoryRoot = () => join(homedir(), 'kestrelbay', 'memories');

/**
 * The shard that a new record belongs to; its folder exists afterwards. Writers that append to the same files by
 * themselves rely on these names.
 */
export function getMemoryFilePath(
  projectId: string | undefined,
  timestamp: string | Date,
  entryType: string,
  tags: readonly string[] = [],
  flowContext?: FlowContext,
  root = defaultMemoryRoot(),
  conversationContext?: ConversationContext,
): string {
  const times = timeParts(timestamp);
  const { folder, name } = placeByType(entryType, tags, projectId, times) ??
    placeByConversation(conversationContext, projectId) ??
    placeBySourceTag(tags, projectId) ??
    placeByFlow(flowContext, times) ?? { folder: projectId || 'global', name: times.month };
  const path = readablePath(root, join(folder, `${name}.jsonl`));
  mkdirSync(dirname(path), { recursive: true });
  return path;
}

function placeByType(
  type: string,
  tags: readonly string[],
  projectId: string | undefined,
  { year, month }: ReturnType<typeof timeParts>,
): Place | undefined {
  if ((type === 'memo' || type === 'related_edge') && tags.includes('consolidation')) {
    return { folder: join('Summaries', year), name: month };
  }
  if (DOCUMENT_TYPES.has(type)) return placeDocument(tags, month);
  switch (type) {
    case 'related_edge':
      return { folder: join('vectors', 'edges', year), name: month };
    case 'keystone': {
      const isGlobal = !projectId || projectId === 'global';
      const folder = isGlobal ? 'global' : join('projects', sanitizeForFolderName(projectId));
      return { folder: join('Keystone', folder), name: 'keystone' };
    }
    case 'identity_profile':
      return { folder: join('Identity', 'profile'), name: year };
    case 'self_note':
      return { folder: join('Lumora', 'self-notes'), name: year };
    case 'daily_insight':
      return { folder: join('Lumora', 'insights'), name: year };
    case 'timeline_event':
      return { folder: 'Timeline', name: year };
    case 'reflection':
      return { folder: join('Lumora', 'reflections'), name: year };
  }
}

function placeDocument(tags: readonly string[], month: string): Place | undefined {
  const document = tagValue(tags, 'source_document:');
  if (tags.includes('source:onenote') && tags.includes('converted:markdown')) {
    const notebook = document ?? 'onenote';
    const page = tagValue(tags, 'path:')?.split('/').at(-1) ?? notebook;
    const folder = join('Notes', 'Imported', 'OneNote', sanitizeForFolderName(notebook));
    return { folder, name: sanitizeForFilenameWithSpaces(page) };
  }
  if (document === undefined) return undefined;
  return { folder: join('ingested-documents', sanitizeForFolderName(document)), name: month };
}

function placeByConversation(
  context: ConversationContext | undefined,
  projectId: string | undefined,
): Place | undefined {
  if (!context?.source) return undefined;
  const { source, title, id } = context;
  const folder = source.toLowerCase() === 'chatgpt' ? 'ChatGPT' : sourceFolder(source);
  if (title) return placeByTitle({ source, title, id, folder }, projectId);
  return { folder: join(folder, 'imported'), name: sanitizeForFolderName(id || 'untitled') };
}

function placeBySourceTag(tags: readonly string[], projectId: string | undefined): Place | undefined {
  const source = tagValue(tags, 'source:')?.split(':')[0];
  const id = tagValue(tags, 'conversation:');
  const title = tagValue(tags, 'title:') ?? id;
  if (source === undefined || title === undefined) return undefined;
  return placeByTitle({ source, title, id, folder: sourceFolder(source) }, projectId);
}

function placeByTitle(
  { source, title, id, folder }: { source: string; title: string; id?: string; folder: string },
  projectId: string | undefined,
): Place {
  if (KESTRELBAY_SOURCES.has(source.toLowerCase())) {
    // Graph ids come with requests: one that holds "/" must not choose the folder.
    const suffix = id ? `__${id.slice(0, 8).replace(/[^\w.-]/g, '')}` : '';
    return { folder: join('Kestrelbay', 'conversations'), name: nameConversation(title, id) + suffix };
  }
  const isProjectChat = source.toLowerCase() === 'cursor' && projectId && projectId !== 'global';
  const name = nameImport(isProjectChat ? projectId : title);
  // Their first words name these chats, and many begin alike.
  const suffix = id && source.toLowerCase() === ASSISTANT_SOURCE ? `__${sanitizeForFolderName(id)}` : '';
  return { folder: join(folder, 'imported'), name: name + suffix };
}

/** Of a title such as "東京の旅" nothing is left, so the id says which conversation it is. */
function nameConversation(title: string, id: string | undefined): string {
  const name = sanitizeForFolderName(title);
  return id && losesLetters(title) && !hasLetters(name) ? sanitizeForFolderName(id) : name;
}

function nameImport(title: string): string {
  if (!losesLetters(title)) return sanitizeForFolderName(title);
  return portableName(
    title,
    (plain) => (hasLetters(plain) ? sanitizeForFolderName(plain) : ''),
    MAX_NAME_LENGTH,
  );
}

const hasLetters = (name: string) => name !== UNKNOWN_NAME && /[a-z]/i.test(name);

function placeByFlow(
  flowContext: FlowContext | undefined,
  { month }: ReturnType<typeof timeParts>,
): Place | undefined {
  if (!flowContext?.graphId) return undefined;
  const folder = join('flow', 'conversations', flowContext.graphId);
  return { folder: flowContext.nodeId ? join(folder, 'nodes', flowContext.nodeId) : folder, name: month };
}

/** "gemini" → "Gemini", "claude-code" → "Claude Code" */
function sourceFolder(source: string): string {
  if (source.toLowerCase() === 'claude-code') return 'Claude Code';
  return source.charAt(0).toUpperCase() + source.slice(1).toLowerCase();
}

/** Year and month in the machine's own time zone; those of now for a time that cannot be read. */
function timeParts(timestamp: string | Date) {
  const given = new Date(timestamp);
  const time = Number.isNaN(given.getTime()) ? new Date() : given;
  const year = String(time.getFullYear());
  return { year, month: `${year}-${String(time.getMonth() + 1).padStart(2, '0')}` };
}

/**
 * Ids and sources may be used as they came, so the path has to be proven inside the store. Names that the store passes
 * over when it reads, or that Windows keeps for devices, get a "_": a chat may well be titled "Embeddings".
 */
function readablePath(root: string, place: string): string {
  const path = join(root, place);
  const within = relative(root, path);
  if (within === '' || !isWithinRoot(root, path)) {
    throw new Error('The record would be stored outside the memory folder');
  }
  const names = within.split(sep).map(avoidDeviceName);
  const fileName = names.pop()!;
  const folder = names.reduce((parent, name) => {
    const child = join(parent, name);
    // Some systems take "Datasets" and "datasets" for the same folder.
    return isSkippedFolder(child.toLowerCase()) ? `${child}_` : child;
  }, root);
  return join(folder, isShardName(fileName) ? fileName : fileName.replace('.jsonl', '_.jsonl'));
}

function avoidDeviceName(name: string): string {
  return isReservedDeviceName(name) ? name.replace(/^[^.]+/, '$&_') : name;
}

/** A short name that is safe on every system: lower-case letters, digits, "_" and "-". */
export function sanitizeForFolderName(name: string | undefined): string {
  if (!name) return UNKNOWN_NAME;
  const dot = name.lastIndexOf('.');
  const hasExtension = dot > 0 && dot < name.length - 1;
  const base = (hasExtension ? name.slice(0, dot) : name)
    .toLowerCase()
    .replace(/\s+/g, '_')
    .replace(/[^a-z0-9_-]/g, '')
    .slice(0, MAX_NAME_LENGTH);
  if (!hasExtension) return base || UNKNOWN_NAME;
  const extension = name
    .slice(dot + 1)
    .toLowerCase()
    .replace(/[^a-z0-9]/g, '')
    .slice(0, 10);
  return `${base}-${extension}`;
}

/** Names of notebook pages stay readable: only what no file name may hold is replaced. */
function sanitizeForFilenameWithSpaces(name: string): string {
  const safe = name
    .toLowerCase()
    .replace(/\.[a-z0-9]+$/, '')
    .replace(/[\\/:*?"<>|]/g, ' ')
    .replace(/\s+/g, ' ')
    .trim();
  const characters = [...safe].slice(0, PAGE_NAME_LENGTH);
  while (Buffer.byteLength(characters.join('')) > PAGE_NAME_BYTES) characters.pop();
  return characters.join('').trim() || 'untitled';
}

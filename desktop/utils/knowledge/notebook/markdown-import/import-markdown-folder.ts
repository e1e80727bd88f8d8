/*
 * Walks a folder for Markdown files and stores them as notebook pages, chunk by chunk. Each file
 * is decoded, placed by its path, freed of its export header, and turned into HTML, with its
 * pictures if there is a profile folder. Only then is its place compared with the known pages, and
 * what is new is stored in bulk. The counters, the errors and the set of known places are shared
 * by all chunks of a run, and events tell the progress along the way.
 */
import { dirname, relative, sep } from 'node:path';
import type { DebugLog } from '#base/debug-log.js';
import { mapInGroups } from '#base/files/map-in-groups.js';
import { createWorkQueue } from '#base/files/work-queue.js';
import { createLeftOut } from '#shared/imports/left-out.js';
import type {
  MarkdownImportError,
  MarkdownImportEvent,
  MarkdownImportSummary,
} from '#shared/imports/markdown-import.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { NewPage, NotebookManager } from '../notebook-types.js';
import { completeTitle, keepTitle, splitHeader } from './export-header.js';
import { findAttached, readMarkdownSafe, walkMarkdownFiles } from './markdown-files.js';
import { markdownToHtml } from './markdown-to-html.js';
import { markdownWithPictures } from './page-pictures.js';
import { placementFor, placementKey } from './placement.js';
import { writePlainLinks } from './vault-links.js';

const CHUNK_SIZE = 500;
const READ_CONCURRENCY = 8;

/**
 * The summary lists no more than these, while `errorCount` gives the full number.
 */
const MAX_TOLD_ERRORS = 20;
/**
 * Shorter texts may well come out empty, so they raise no warning.
 */
const SUSPECT_MIN_INPUT_CHARS = 50;

export type MarkdownImportOptions = {
  /** The folder to import. */
  root: string;
  /**
   * Also the key of the queue through which imports run.
   */
  profileId: string;
  /** Where the pictures of the pages go. Without it, the pages only name them. */
  profileDir?: string;
  /**
   * Optional in the type only: without it the import throws.
   */
  notebookManager?: Pick<NotebookManager, 'createPagesBulk' | 'listPages'>;
  send?: (event: MarkdownImportEvent) => void;
  /** Whether the user has given up. */
  isAborted?: () => boolean;
  debugLog?: DebugLog;
  chunkSize?: number;
};

/** Two imports at once would not see each other's pages, and make each of them twice. */
const runs = createWorkQueue();

/**
 * Makes a notebook page of each Markdown file below a folder, as exporters write them. Files whose pages exist are
 * skipped, so that it can be run again, also after it was stopped.
 */
export async function importMarkdownFolder(options: MarkdownImportOptions): Promise<MarkdownImportSummary> {
  // The final event goes out after the queued work is over. If `runImport` throws, as it does
  // without a root, the promise rejects and no "done" is sent.
  const summary = await runs.run(options.profileId, () => runImport(options));
  options.send?.(summary);
  return summary;
}

async function runImport({
  root,
  profileId,
  profileDir,
  notebookManager,
  send = () => {},
  isAborted = () => false,
  debugLog = () => {},
  chunkSize = CHUNK_SIZE,
}: MarkdownImportOptions): Promise<MarkdownImportSummary> {
  if (!root) throw new Error('root path required');
  if (!profileId) throw new Error('profileId required');
  if (!notebookManager) throw new Error('Notebook manager not available');

  send({ type: 'discovery-start' });
  let files: string[];
  try {
    // When aborted, the walk returns what it has so far. The check before the first chunk then
    // ends the run, and `total` counts only the files found until then.
    files = await walkMarkdownFiles(root, isAborted);
  } catch (error) {
    return {
      type: 'done',
      error: `Discovery failed: ${errorMessage(error)}`,
      count: 0,
      errors: [],
      total: 0,
    };
  }
  const total = files.length;
  send({ type: 'discovery-done', total });
  if (total === 0) {
    return { type: 'done', count: 0, skipped: 0, errors: [], suspect: 0, total, encodings: {} };
  }

  const knownPages = await listKnownPages();
  const { pictures, others } = await findAttached(root);
  const leftOut = createLeftOut();
  for (const name of others) leftOut.noteFile(name);
  // Must form the name exactly as `findAttached` does for its keys, or no picture is found: "Oar
  // 1.PNG" is looked up as "oar 1.png".
  const findPicture = (name: string) => pictures.get(name.normalize('NFC').toLowerCase());
  // These are told even at zero. Others, such as windows-1252, are added once a file has them.
  const encodings: Record<string, number> = { utf8: 0, 'utf8-bom': 0, 'utf16-le': 0, 'utf16-be': 0 };
  const errors: MarkdownImportError[] = [];
  let [count, skipped, suspect] = [0, 0, 0];
  let aborted = false;

  for (let start = 0; start < total; start += chunkSize) {
    // Asked between chunks only, so a chunk that was begun is stored whole and a later run can
    // skip its pages.
    aborted = isAborted();
    if (aborted) break;
    const pages = await mapInGroups(files.slice(start, start + chunkSize), READ_CONCURRENCY, readPage);
    // Comes after reading, since the title may depend on the header within the file. `isNew`
    // counts and remembers, so it must be called just once for each page.
    const newPages = pages.filter((page) => page !== null).filter(isNew);
    const stored = await notebookManager.createPagesBulk(profileId, newPages, {
      extraMeta: { source: 'onenote' },
    });
    count += stored.created.length;
    for (const { title, error } of stored.errors) errors.push({ file: title || '?', error });
    send({ type: 'progress', completed: count, skipped, errors: errors.length, suspect, total });
  }
  return {
    type: 'done',
    count,
    skipped,
    errors: errors.slice(0, MAX_TOLD_ERRORS),
    errorCount: errors.length,
    suspect,
    total,
    aborted,
    encodings,
    ...leftOut.summarize(),
  };

  // The keys are built as in `isNew`, from the breadcrumb and the title. A failure here does not
  // stop the import.
  async function listKnownPages(): Promise<Set<string>> {
    try {
      const pages = await notebookManager!.listPages(profileId);
      return new Set(pages.map(({ title, breadcrumb }) => placementKey({ ...breadcrumb, title })));
    } catch {
      debugLog('[markdown-import] pages not listed, so none is skipped');
      return new Set();
    }
  }

  // Answers null for a file without a place or with an error, so that one bad file does not end
  // the whole chunk.
  async function readPage(path: string): Promise<NewPage | null> {
    const file = relative(root, path).replaceAll(sep, '/');
    try {
      const { text: markdown, encoding } = await readMarkdownSafe(path);
      encodings[encoding] = (encodings[encoding] ?? 0) + 1;
      const place = placementFor(file, root);
      if (!place) return null;
      const { header, text: written } = splitHeader(markdown);
      const title = completeTitle(place.pageTitle, header);
      // Needs the final title: the one in the header is put above the text only where the page
      // title does not already tell it. Links are rewritten before the conversion, while the text
      // is still Markdown.
      const text = writePlainLinks(keepTitle(written, header, title));
      const content = profileDir
        ? await markdownWithPictures(text, {
            root,
            pageFolder: dirname(file),
            profileDir,
            findPicture,
            onMissing: (name) => leftOut.note('pictures', { name }),
          })
        : markdownToHtml(text);
      if (text.length >= SUSPECT_MIN_INPUT_CHARS && content.replace(/<[^<>]*>/g, '').trim() === '') {
        suspect++;
        const [markdownChars, htmlChars] = [text.length, content.length];
        const message = `Read ${markdownChars} chars (${encoding}) but converter produced no visible text — likely converter/format mismatch`;
        send({ type: 'warning', file, encoding, markdownChars, htmlChars, message });
      }
      return {
        domain: place.notebook,
        subdomain: place.section,
        path: place.nestedPath,
        title,
        createdAt: header.createdAt,
        content,
      };
    } catch (error) {
      errors.push({ file, error: errorMessage(error) });
      return null;
    }
  }

  // New places are remembered at once, so a second file of the same run that leads to the same
  // place is skipped as well.
  function isNew(page: NewPage): boolean {
    const key = placementKey(page);
    const isKnown = knownPages.has(key);
    if (isKnown) skipped++;
    knownPages.add(key);
    return !isKnown;
  }
}

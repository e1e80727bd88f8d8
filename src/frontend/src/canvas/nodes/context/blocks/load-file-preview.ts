/*
 * Reads a file once and turns it into the fields its node stores: a kind, a short preview and a
 * note on what models will miss. The file ending picks the way of reading, and the shortfall is
 * judged from the whole text before anything is cut for display. Refusals by the server become
 * messages that a user can read.
 */
import { ApiError } from '#lib/server/api.js';
import { cutText, shortenText } from '#shared/texts/cut-text.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { readFileText, readWorkspaceFile } from '../../../files/workspace-files.js';
import { describeShortfall } from '../../../history/context-file.js';
import { parseCsvPreview } from '../../preview/csv-preview.js';
import type { FileContextData } from './file-context-data.js';

const KINDS: Record<string, string> = {
  txt: 'text',
  md: 'text',
  json: 'json',
  csv: 'csv',
  tsv: 'csv',
  docx: 'docx',
  doc: 'docx',
};

const TEXT_LENGTH = 500;
const DOCUMENT_LENGTH = 1000;
/** The headers and ten rows. */
const CSV_LINES = 11;

type Preview = Pick<FileContextData, 'contentPreview' | 'csvPreview' | 'contentType' | 'shortfall'>;

/** What a node shows of a file. Rejects when the file cannot be read. */
export async function loadFilePreview(file: FileContextData): Promise<Preview> {
  const { filePath = '', projectId = '', fileName = '', fileType = 'Unknown' } = file;
  // A name without a dot is looked up whole, so `notes` ends as `unknown`, and so does a missing
  // name.
  const contentType = ownValue(KINDS, fileName.split('.').at(-1)!.toLowerCase()) ?? 'unknown';
  if (contentType === 'unknown') {
    // The words are fetched only to judge the shortfall. A failure is caught in `findShortfall`,
    // so this branch does not reject when the reading does.
    const shortfall = await findShortfall(fileName, readFileText(filePath, projectId));
    return { contentType, contentPreview: `[${fileType} file]`, shortfall };
  }
  if (contentType === 'docx') {
    const text = await readFileText(filePath, projectId).catch(explainRefusal('Failed to read DOCX file'));
    if (!text) return { contentType, contentPreview: '[This Word document holds no text]' };
    const contentPreview = shortenText(text, DOCUMENT_LENGTH, '\n... (document continues)');
    return { contentType, contentPreview, shortfall: describeShortfall(fileName, text) };
  }
  const text = await readWorkspaceFile(filePath, projectId, 'utf8').catch(
    explainRefusal('Failed to read file'),
  );
  const shortfall = describeShortfall(fileName, text);
  // The raw lines are kept beside the parsed table, as the node falls back to them when there is
  // no table.
  if (contentType === 'csv') {
    const contentPreview = text.split('\n').slice(0, CSV_LINES).join('\n');
    return { contentType, contentPreview, shortfall, csvPreview: parseCsvPreview(text) };
  }
  return {
    contentType,
    shortfall,
    contentPreview: contentType === 'json' ? previewJson(text) : shortenText(text, TEXT_LENGTH, '...'),
  };
}

/** Nothing is shown of such a file, but models are given its words. */
async function findShortfall(fileName: string, reading: Promise<string>): Promise<string> {
  try {
    // Awaited inside the `try`; returning the promise's result any other way would let its
    // rejection pass the `catch`.
    return describeShortfall(fileName, await reading);
  } catch (error) {
    // Whether it is there at all, its node learns elsewhere.
    if (!(error instanceof ApiError) || error.status !== 415) return '';
    // Status 415 means an unsupported type, which is a lasting fact about the file and so worth
    // telling as a shortfall.
    return `Models cannot read this file: ${error.message}`;
  }
}

/**
 * The whole text is parsed before it is shortened, since JSON cut in the middle would not parse.
 * `{"a":1}` becomes three indented lines. A leading byte order mark is removed because
 * `JSON.parse` rejects it, and text that is not valid JSON is shown raw, up to 500 characters.
 */
function previewJson(text: string): string {
  try {
    return shortenText(
      JSON.stringify(JSON.parse(text.replace(/^\uFEFF/, '')), null, 2),
      DOCUMENT_LENGTH,
      '\n... (truncated)',
    );
  } catch {
    return cutText(text, TEXT_LENGTH);
  }
}

function explainRefusal(what: string) {
  // Returns `never`, so a `catch` with it leaves the promise's type a plain string. Errors that
  // are not from the server pass through unchanged.
  return (error: unknown): never => {
    if (!(error instanceof ApiError)) throw error;
    throw new Error(`${what}: ${error.status === 404 ? 'Not Found' : error.message}`);
  };
}

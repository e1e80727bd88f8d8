import { ApiError } from '#lib/server/api.js';
import type { NodeData } from '#shared/graph/graph-records.js';
import { nameHeldPictures } from '#shared/markdown/hide-data.js';
import { cutText, cutTextStart } from '#shared/texts/cut-text.js';
import { textOf } from '#shared/values/unknown-values.js';
import { readFileText } from '../files/workspace-files.js';
import { fileNameOf } from './file-facts.js';
import { fence } from './markdown.js';

/** Files of these kinds are better parsed by a tool than read, once they are longer than this. */
const PARSED_KINDS = [
  { kind: 'CSV', longest: 10_000, outcome: 'structured data with headers and rows' },
  { kind: 'JSON', longest: 50_000, outcome: 'structured data' },
];
const PREVIEW_LENGTH = 2000;
/** A log of megabytes would cost a fortune, if a model could take it at all. */
const LONGEST_TEXT = 200_000;
const SHOWN_OF_LONG_TEXT = 10_000;
/** Megabytes of signs that mean nothing to a model, and are paid for. */
export const NO_TEXT = /^%PDF-|\0/;

/** A file of the workspace as reference: whole or, when it is a large table, its beginning. */
export async function describeContextFile(data: NodeData): Promise<string> {
  const { projectId } = data;
  const filePath = textOf(data.filePath);
  if (!filePath || !projectId) return '';
  const fileName = fileNameOf(data);

  const note = (problem: string) =>
    `### File Context: ${fileName}\n\n**Note:** The user has attached this file, but ${problem}.\n`;
  let content: string;
  try {
    content = await readFileText(filePath, projectId);
  } catch (error) {
    if (error instanceof ApiError && error.status === 415) {
      return note(`its content cannot be read: ${error.message}`);
    }
    throw error;
  }
  // Scans, for example, hold only pictures of their words.
  if (!content.trim()) return note('it holds no text');
  if (NO_TEXT.test(content)) return note('it is no text file: its content cannot be read');

  const parsed = findParsedKind(fileName, content);
  if (!parsed) {
    return `### File Context: ${fileName}\n\n**Full Path (use this in read_file_content or fs-read):** \`${filePath}\`\n\n**Note:** To read this file again using tools, use the \`read_file_content\` or \`fs-read\` tool with \`filePath: "${filePath}"\` or \`path: "${filePath}"\` (include the full relative path, not just the filename).\n\n**File Content:**\n\n${shortenLongText(content, filePath)}\n`;
  }

  const { kind, outcome } = parsed;
  const extension = kind.toLowerCase();
  const tool = `fs-read_${extension}`;
  const size = Math.round(content.length / 1024);
  return [
    `### File Context: ${fileName}`,
    `**Full Path (use this in read_file_content or ${tool}):** \`${filePath}\``,
    `**Note:** This is a large ${kind} file (${size}KB). For better analysis, consider using the \`${tool}\` tool which will parse it into ${outcome}. Use the full relative path: \`path: "${filePath}"\` (include the full relative path, not just the filename).`,
    `**Preview (first 2000 characters):**\n${fence(`${cutText(content, PREVIEW_LENGTH)}\n... (file continues)`, extension)}`,
    `**To read the full parsed ${kind}:** Use the \`${tool}\` tool with \`path: "${filePath}"\``,
  ].join('\n\n');
}

/** Scans have no words, and some fonts do not tell which letters they draw. */
export const ONLY_DRAWN = 'Models find no words in this file: they may only be drawn, as in a scan.';

/** What the user has to know of a file that models are not given whole; empty for one that they are. */
export function describeShortfall(fileName: string, content: string): string {
  if (!content.trim()) {
    return /\.pdf$/i.test(fileName) ? ONLY_DRAWN : 'Models cannot read this file: it holds no text.';
  }
  if (NO_TEXT.test(content)) return 'Models cannot read this file: it is no text.';
  if (findParsedKind(fileName, content)) {
    return 'This file is long. Models are given its beginning, and have to look up the rest.';
  }
  return nameHeldPictures(content).length > LONGEST_TEXT
    ? 'This file is long. Models are given its beginning and its end, and have to look up the rest.'
    : '';
}

function findParsedKind(fileName: string, content: string) {
  const name = fileName.toLowerCase().replace(/\.tsv$/, '.csv');
  return PARSED_KINDS.find(
    ({ kind, longest }) => name.endsWith(`.${kind.toLowerCase()}`) && content.length > longest,
  );
}

/** Of a very long text only the beginning and the end, and how to find the rest. */
export function shortenLongText(content: string, filePath: string): string {
  const text = nameHeldPictures(content);
  if (text.length <= LONGEST_TEXT) return text;
  const leftOut = text.length - 2 * SHOWN_OF_LONG_TEXT;
  return [
    cutText(text, SHOWN_OF_LONG_TEXT),
    `[… ${leftOut} characters are left out here. To find something in \`${filePath}\`, use \`search_files\`; to read on, \`fs-read-chunk\`. …]`,
    cutTextStart(text, SHOWN_OF_LONG_TEXT),
  ].join('\n\n');
}

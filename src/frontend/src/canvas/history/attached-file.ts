/*
 * Builds the markdown section that tells of one attached file: a heading and its facts first, then
 * either the text itself or a hint to fetch it with the tool. The text comes from the workspace or
 * from an uploaded blob. A failed read does not reach the caller, as the preview kept on the node
 * or a short note takes its place.
 */
import type { NodeData } from '#shared/graph/graph-records.js';
import { textOf } from '#shared/values/unknown-values.js';
import { readFileText } from '../files/workspace-files.js';
import { NO_TEXT, shortenLongText } from './context-file.js';
import { describeFileSize, fileNameOf } from './file-facts.js';
import { factLine, fence } from './markdown.js';
import { formatIsoTime, formatLocalTime } from './message-time.js';

/** Tells of a file. The models read it with a tool when they need it; the assistant gets its text at once. */
export async function describeAttachedFile(data: NodeData, isWhole: boolean): Promise<string> {
  const { filePath, fileType, lastModified } = data;
  const facts = [
    `## Attached File: ${fileNameOf(data)}\n`,
    factLine('Full Path (use this in read_file_content)', `\`${filePath}\``),
    factLine('Size', describeFileSize(data)),
    factLine('Type', fileType),
    factLine('Modified', lastModified && (isWhole ? formatIsoTime : formatLocalTime)(lastModified)),
  ].join('');
  if (isWhole) return `${facts}${await describeContent(data)}\n`;
  return `${facts}**Note:** To read this file, use the \`read_file_content\` tool with \`filePath: "${filePath}"\` (include the full relative path, not just the filename).\n\n`;
}

async function describeContent(data: NodeData): Promise<string> {
  try {
    const text = await readText(data);
    // An empty result and text that matches NO_TEXT both count as not loaded, so neither is put
    // into a fence.
    const isText = text !== '' && !NO_TEXT.test(text);
    return isText
      ? `**Full Content:**\n${fence(shortenLongText(text, textOf(data.filePath)))}\n`
      : '**Note:** File content could not be loaded.\n';
  } catch {
    // Reached when reading or shortening throws. The section is still written, with whatever
    // preview the node holds.
    const preview = textOf(data.contentPreview);
    return preview
      ? `**Content Preview:**\n${fence(preview)}\n`
      : '**Note:** File content will be read when needed.\n';
  }
}

async function readText({ filePath, projectId, uploadedFile }: NodeData): Promise<string> {
  // A project id wins over an uploaded blob. With neither, the empty string leads to the note that
  // nothing could be loaded.
  if (projectId) return readFileText(textOf(filePath), projectId);
  return uploadedFile instanceof Blob ? uploadedFile.text() : '';
}

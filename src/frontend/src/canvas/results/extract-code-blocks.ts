import { extractedFileName } from './code-file-name.js';

export type ExtractedCodeBlock = {
  /** As written after the fence; "text" when nothing was. */
  language: string;
  content: string;
  lineCount: number;
  fileName: string;
  /** Where the block stands in the text, fences included. */
  startIndex: number;
  endIndex: number;
};

export type CodeExtraction = {
  /** The text with a reference in place of each block. */
  modifiedContent: string;
  extractedBlocks: ExtractedCodeBlock[];
};

const CODE_EXTRACT_MIN_LINES = 20;

const FENCED_BLOCK = /```(\w*)\n([\s\S]*?)```/g;

/** Cuts long code out of an answer, where it would bury the words. */
export function extractCodeBlocks(content: string, minLines = CODE_EXTRACT_MIN_LINES): CodeExtraction {
  const extractedBlocks: ExtractedCodeBlock[] = [];
  for (const { index, 0: block, 1: tag = '', 2: body = '' } of content.matchAll(FENCED_BLOCK)) {
    const lineCount = body.split('\n').length;
    if (lineCount < minLines) continue;
    extractedBlocks.push({
      language: tag || 'text',
      content: body,
      lineCount,
      fileName: extractedFileName(tag, extractedBlocks.length),
      startIndex: index,
      endIndex: index + block.length,
    });
  }
  return { modifiedContent: replaceBlocks(content, extractedBlocks), extractedBlocks };
}

/** Refers to each block by the name of its file. */
export function replaceBlocks(content: string, blocks: ExtractedCodeBlock[]): string {
  let end = 0;
  const pieces = blocks.map(({ fileName, lineCount, startIndex, endIndex }) => {
    const before = content.slice(end, startIndex);
    end = endIndex;
    return `${before}**[Code extracted -> ${fileName} (${lineCount} lines)]**`;
  });
  return pieces.join('') + content.slice(end);
}

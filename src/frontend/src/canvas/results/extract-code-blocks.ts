import type { MovedCode } from '#shared/graph/moved-code.js';
import { extractedFileName } from './code-file-name.js';
import { findFencedBlocks } from './fenced-blocks.js';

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

/** Cuts long code out of an answer, where it would bury the words. */
export function extractCodeBlocks(content: string, minLines = CODE_EXTRACT_MIN_LINES): CodeExtraction {
  const extractedBlocks = findFencedBlocks(content)
    .map((block) => ({ ...block, lineCount: block.content.split('\n').length }))
    .filter(({ lineCount }) => lineCount >= minLines)
    .map(({ tag, ...block }, index) => ({
      ...block,
      language: tag || 'text',
      fileName: extractedFileName(tag, index),
    }));
  return { modifiedContent: replaceBlocks(content, extractedBlocks), extractedBlocks };
}

/** Refers to each block by the name of its file. */
export function replaceBlocks(content: string, blocks: ExtractedCodeBlock[]): string {
  let end = 0;
  const pieces = blocks.map((block) => {
    const before = content.slice(end, block.startIndex);
    end = block.endIndex;
    return before + referTo(block);
  });
  return pieces.join('') + content.slice(end);
}

/** What the answer keeps, so that a model that is told of it later knows the code. */
export function listMovedCode(content: string, blocks: ExtractedCodeBlock[]): MovedCode[] {
  return blocks.map((block) => ({
    reference: referTo(block),
    block: content.slice(block.startIndex, block.endIndex),
  }));
}

function referTo({ fileName, lineCount }: ExtractedCodeBlock): string {
  return `**[Code extracted -> ${fileName} (${lineCount} lines)]**`;
}

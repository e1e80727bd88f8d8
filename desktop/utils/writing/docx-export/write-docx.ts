import { createRequire } from 'node:module';
import { runInWorker } from '../../../../src/backend/base/processes/run-in-worker.js';
import { GOOGLE_DOCS_STYLES, NUMBERED_LIST_CONFIG } from './docx-export-styles.js';
import workerSource from './docx-worker.cjs?raw';

export type DocxRun = {
  text: string;
  bold?: boolean;
  italics?: boolean;
  strike?: boolean;
  font?: string;
  color?: string;
  /** How many line breaks stand before it. */
  break?: number;
  /** The address that the text leads to. */
  link?: string;
};

export type DocxBlock =
  | { type: 'heading'; level: number; runs: DocxRun[] }
  | { type: 'bullet'; depth?: number; runs: DocxRun[] }
  /** Items of the same list are numbered on, also with other blocks between them. */
  | { type: 'number'; list: number; depth?: number; runs: DocxRun[] }
  | { type: 'paragraph'; isCentered?: boolean; isQuoted?: boolean; runs: DocxRun[] }
  | { type: 'table'; columns: DocxColumn[]; rows: DocxRun[][][] }
  | { type: 'image'; image: DocxImage };

/** Where the text of its cells stands. */
export type DocxColumn = 'left' | 'center' | 'right';

export type DocxImage = {
  bytes: Buffer;
  format: 'png' | 'jpg';
  alt: string;
  /** In pixels, as it is shown. */
  width: number;
  height: number;
};

export const DOCX_TYPE = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document';

const TIME_LIMIT = { ms: 60_000, message: 'The Word document takes too long to write' };

/** The bytes of a Word document in the look that all exports share. */
export async function writeDocx(title: string, blocks: DocxBlock[]): Promise<Buffer> {
  const writerPath = createRequire(import.meta.url).resolve('docx');
  const options = { title, blocks, styles: GOOGLE_DOCS_STYLES, numbering: NUMBERED_LIST_CONFIG };
  const bytes = await runInWorker(workerSource, { input: { writerPath, ...options }, timeLimit: TIME_LIMIT });
  // The script gives no other answer.
  return Buffer.from(bytes as Uint8Array);
}

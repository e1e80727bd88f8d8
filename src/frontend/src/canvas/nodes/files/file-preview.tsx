/*
 * Shows the beginning of a file as highlighted source, or a sentence that tells why there is none.
 * Everything is derived from the node's data; nothing is loaded here.
 */
import type { ReactNode } from 'react';
import { fileNameOf } from '../../history/file-facts.js';
import { CodePane } from '../code/code-pane.js';
import { detectCodeLanguage } from '../code/detect-code-language.js';
import { SourceText } from '../code/source-text.js';
import { type FileData, isReadable } from './file-data.js';

/** The beginning of a file. */
export function FilePreview({ data }: { data: FileData }) {
  return (
    <CodePane label={`Beginning of ${fileNameOf(data)}`} className="min-h-40 rounded-md">
      {showBeginning(data)}
    </CodePane>
  );
}

function showBeginning(data: FileData): ReactNode {
  const { status, contentPreview: text } = data;
  // The order counts: while loading there is no text yet either. Later, undefined means never
  // loaded, and an empty text means loaded but empty.
  if (status === 'loading') return 'Loading content...';
  if (text === undefined) return 'Click "Show Preview" to load content';
  if (text === '') return 'This file is empty.';
  if (!isReadable(text)) return 'This is not a text file.';
  return <SourceText text={text} language={detectCodeLanguage('', fileNameOf(data))} />;
}

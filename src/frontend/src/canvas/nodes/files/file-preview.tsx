import { CodePane } from '../code/code-pane.js';
import { detectCodeLanguage } from '../code/detect-code-language.js';
import { SourceText } from '../code/source-text.js';
import { type FileData, isReadable } from './file-data.js';

/** The beginning of a file. */
export function FilePreview({ data }: { data: FileData }) {
  const { fileName = '', status, contentPreview } = data;
  return (
    <CodePane label={`Beginning of ${fileName}`} className="min-h-30 rounded-md">
      {status === 'loading' && 'Loading content...'}
      {status !== 'loading' && !contentPreview && 'Click "Show Preview" to load content'}
      {status !== 'loading' &&
        contentPreview &&
        (isReadable(contentPreview) ? (
          <SourceText text={contentPreview} language={detectCodeLanguage('', fileName)} />
        ) : (
          'This is not a text file.'
        ))}
    </CodePane>
  );
}

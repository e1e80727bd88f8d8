import { useRef, useState } from 'react';
import { Button } from '../button.js';
import {
  RichText,
  type RichTextFormat,
  type RichTextHandle,
  type StoredImage,
} from '../rich-text/rich-text.js';
import { ToastList } from '../toast-list.js';
import { SAMPLE_ANSWER } from './sample-answer.js';

/** The editor alone. Tests reach it as `window.richText`, and find what it reports in `window.reports`. */
export function RichTextPart() {
  // Also the editor's key, so switching mounts a new editor. Markdown starts from the sample and
  // HTML from nothing, and edits do not carry over in either direction.
  const [format, setFormat] = useState<RichTextFormat>('markdown');
  const [isCovered, setIsCovered] = useState(false);
  const editor = useRef<RichTextHandle>(null);
  // A ref and not state, so a report causes no render and the array stays the same object. It
  // keeps growing across format switches.
  const reports = useRef<string[]>([]);
  // Hands out the ref itself, so tests read its current value and reach the new editor after a
  // format switch. A copied handle would go on pointing to the old one.
  Object.assign(window, { richText: editor, reports: reports.current });

  return (
    <div className="flex h-full flex-col">
      <div className="flex gap-2 px-6 py-2">
        <Button size="small" onClick={() => setFormat(format === 'html' ? 'markdown' : 'html')}>
          {format}
        </Button>
        <Button size="small" onClick={() => setIsCovered(!isCovered)}>
          Cover
        </Button>
      </div>
      <div className="min-h-0 flex-1">
        <RichText
          key={format}
          ref={editor}
          label="Article"
          format={format}
          initialText={format === 'markdown' ? SAMPLE_ANSWER : ''}
          placeholder="Start typing or paste content here..."
          storeImage={storeImage}
          onPickFromLibrary={() => {}}
          onChange={(text) => reports.current.push(text)}
          cover={isCovered && <p>Lumora is editing…</p>}
        />
      </div>
      <ToastList />
    </div>
  );
}

/** A server that keeps whatever is called "lost" from being stored. */
function storeImage(file: File): StoredImage {
  // The whole path is encoded, slash included: a file named "a b.png" gives
  // filePath=images%2Fa%20b.png, so a name with & or # cannot break the query.
  const address = `/api/fs/raw?filePath=${encodeURIComponent(`images/${file.name}`)}&projectId=profile`;
  // The failure is a rejected promise and not a throw, so the caller still gets the address and
  // can show the image before storing fails. The match is case-sensitive: "lost-cat.png" fails,
  // "Lost.png" does not.
  const stored = file.name.includes('lost')
    ? Promise.reject(new Error('Disk full'))
    : Promise.resolve(address);
  return { address, stored };
}

import { Trash2 } from 'lucide-react';
import type { MemoryRecord } from '../../../../shared/memory-search.js';
import { formatDay } from '../../lib/format-times.js';
import { toPlainText } from '../../lib/markdown/plain-text.js';
import { readableText } from '../../lib/readable-memory.js';
import { folderDisplayName } from '../../lib/source-names.js';
import { IconButton } from '../../lib/ui/button.js';
import { deleteMemory, isDeletable } from '../records/delete-memory.js';
import { MemoryTypeBadge } from '../records/memory-type-badge.js';
import { titleOf } from '../records/readable-record.js';
import { memorySourceLabel } from '../sources/source-families.js';
import { ReaderFrame } from './reader-frame.js';
import { RecordText } from './record-text.js';

type RecordReaderProps = {
  record: MemoryRecord;
  query: string;
  onClose: () => void;
  onDeleted: () => void;
};

export function RecordReader({ record, query, onClose, onDeleted }: RecordReaderProps) {
  const family = memorySourceLabel(record);
  const text = readableText(record.content);
  const plain = toPlainText(text);
  return (
    <ReaderFrame
      title={titleOf(record) || 'Memory'}
      facts={
        <>
          <MemoryTypeBadge record={record} />
          {family !== 'other' && <span>{folderDisplayName(family)}</span>}
          <span>{formatDay(record.timestamp)}</span>
        </>
      }
      content={plain}
      initialQuery={pickTerm(plain, query)}
      actions={
        isDeletable(record) && (
          <IconButton
            label="Delete this memory"
            size="small"
            onClick={async () => {
              if (await deleteMemory(record)) onDeleted();
            }}
          >
            <Trash2 />
          </IconButton>
        )
      }
      onClose={onClose}
    >
      {(findTerm, currentMatch) => <RecordText text={text} findTerm={findTerm} currentMatch={currentMatch} />}
    </ReaderFrame>
  );
}

/** What was searched for as it stands in the text, or else the longest of its words that does. */
function pickTerm(content: string, query: string): string {
  const text = content.toLowerCase();
  const words = query.split(/\s+/).sort((a, b) => b.length - a.length);
  return [query.trim(), ...words].find((term) => term && text.includes(term.toLowerCase())) ?? '';
}

/*
 * Shows one memory record with its type, source and time, its whole text and, where the record
 * allows it, a button that deletes it. RecordText renders the text itself, while its plain form
 * goes to the find bar and to pickTerm. The record is only read here; the parent learns of closing
 * and deletion through callbacks.
 */
import { Trash2 } from 'lucide-react';
import { IconButton } from '#lib/ui/button.js';
import { folderDisplayName, sourceDisplayName } from '#lib/words/source-names.js';
import { toPlainText } from '#shared/markdown/plain-text.js';
import { kindOf } from '#shared/memory/memory-kind.js';
import type { MemoryRecord } from '#shared/memory/memory-search.js';
import { memorySourceLabel } from '#shared/memory/source-families.js';
import { deleteMemory, isDeletable } from '../records/delete-memory.js';
import { MemoryTypeBadge } from '../records/memory-type-badge.js';
import { titleOf, wholeTextOf } from '../records/readable-record.js';
import { timeOfRecord } from '../records/time-of-record.js';
import { pickTerm } from './pick-term.js';
import { ReaderFrame } from './reader-frame.js';
import { RecordText } from './record-text.js';

type RecordReaderProps = {
  record: MemoryRecord;
  query: string;
  onClose: () => void;
  onDeleted: () => void;
};

export function RecordReader({ record, query, onClose, onDeleted }: RecordReaderProps) {
  // The label "other" would tell the reader nothing, so it is left out of the facts.
  const family = memorySourceLabel(record);
  const text = wholeTextOf(record);
  // The first search term is picked from the same plain text that the find bar searches, so a word
  // chosen from it can be found there.
  const plain = toPlainText(text);
  return (
    <ReaderFrame
      title={titleOf(record) || sourceDisplayName(kindOf(record))}
      facts={
        <>
          <MemoryTypeBadge record={record} />
          {family !== 'other' && <span>{folderDisplayName(family)}</span>}
          <span>{timeOfRecord(record)}</span>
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
              // The parent is told only after the deletion has come back as done. On a false
              // result the record stays open.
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

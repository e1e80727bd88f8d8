import { StickyNote } from 'lucide-react';
import { useState } from 'react';
import type { Memo, MemoList } from '../../../../shared/memos.js';
import { toPlainText } from '../../lib/markdown/plain-text.js';
import { useNavigation } from '../../lib/navigation.js';
import { ListDetail } from '../../lib/ui/list/list-detail.js';
import { Screen } from '../../lib/ui/screen.js';
import { EmptyState, ErrorState } from '../../lib/ui/states.js';
import { useAnswer } from '../../lib/use-answer.js';
import { ReaderFrame } from '../reader/reader-frame.js';
import { RecordText } from '../reader/record-text.js';
import { describeMemo } from './describe-memo.js';
import { MemoListPanel } from './memo-list-panel.js';
import { useMemoProjects } from './use-memo-projects.js';

/** What was summed up of past conversations. */
export function MemosView() {
  const { data, error, reload } = useAnswer<MemoList>('/api/list-memos?max=1000');
  const initialMemo = useNavigation((navigation) => navigation.initialMemo);
  const [openMemo, setOpenMemo] = useState(initialMemo);
  const [handedOver, setHandedOver] = useState(initialMemo);
  // Another link may come while the screen is open.
  if (initialMemo !== handedOver) {
    setHandedOver(initialMemo);
    if (initialMemo) setOpenMemo(initialMemo);
  }
  const [isListOnly, setIsListOnly] = useState(false);
  const shownMemo = openMemo ?? (isListOnly ? null : (data?.memos[0] ?? null));
  const isListed = openMemo || (data ? data.memos.length > 0 : !error);
  return (
    <Screen title="Memos" description="Summaries of your conversations, written by a model." isFilled>
      {!data && error && (
        <ErrorState title="Your memos could not be loaded" message={error} onRetry={reload} />
      )}
      {data?.memos.length === 0 && !openMemo && (
        <EmptyState
          icon={<StickyNote />}
          title="No memos yet"
          hint="Long conversations are summed up in memos, on the canvas or over night."
        />
      )}
      {isListed && (
        <ListDetail
          name="memos"
          label="Memos"
          list={<MemoListPanel memos={data?.memos ?? null} openMemo={shownMemo} onOpen={setOpenMemo} />}
          openKey={shownMemo && (shownMemo.id ?? shownMemo.content)}
          isUnasked={!openMemo}
          onClose={() => {
            setOpenMemo(null);
            setIsListOnly(true);
          }}
          detail={
            shownMemo ? (
              <MemoReader key={shownMemo.id} memo={shownMemo} />
            ) : (
              data && <EmptyState title="Choose a memo" hint="It shows here with all of its text." />
            )
          }
        />
      )}
    </Screen>
  );
}

function MemoReader({ memo }: { memo: Memo }) {
  const { title, day } = describeMemo(memo);
  const projects = useMemoProjects()(memo);
  const text = textBelow(title, memo.content);
  return (
    <ReaderFrame
      title={title}
      facts={[day, projects].filter(Boolean).join(' · ')}
      content={toPlainText(text)}
    >
      {(findTerm, currentMatch) => <RecordText text={text} findTerm={findTerm} currentMatch={currentMatch} />}
    </ReaderFrame>
  );
}

/** Memos begin with their title, which the reader shows above. */
function textBelow(title: string, content: string): string {
  const end = content.indexOf('\n');
  return content.slice(0, end).endsWith(title) ? content.slice(end).trim() || content : content;
}

/*
 * Shows one memo in the reader frame, where it can be searched, edited and deleted, or swaps it
 * for a conversation that it was made from. The content is split into a title and the text below
 * it; the plain form of that text feeds the find bar, while the text itself is rendered. Saving
 * and deleting go to the server first, then tell the parent through callbacks, and then load the
 * memo list again. Two local states decide what is on show: the chosen source conversation and
 * whether the memo is being edited.
 */
import { ArrowLeft, Pencil, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { useEditor } from '#lib/forms/begun-forms.js';
import { sendJson } from '#lib/server/api.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Button, IconButton } from '#lib/ui/button.js';
import { joinFacts } from '#lib/words/join-facts.js';
import { toPlainText } from '#shared/markdown/plain-text.js';
import type { Memo } from '#shared/memory/memos.js';
import { archiveMemories } from '../../archived-memories/change-archive.js';
import { ConversationReader } from '../conversations/conversation-reader.js';
import type { OpenConversation } from '../conversations/open-conversation.js';
import { pickTerm } from '../reader/pick-term.js';
import { ReaderFrame } from '../reader/reader-frame.js';
import { RecordText } from '../reader/record-text.js';
import { describeMemo } from './describe-memo.js';
import { MemoEditor } from './memo-editor.js';
import { SummedUp } from './summed-up.js';
import { GLOBAL, OF_NO_SINGLE_PROJECT, useMemoProjects } from './use-memo-projects.js';

type MemoReaderProps = {
  memo: Memo;
  /** What it was found by. */
  query: string;
  onChanged: (memo: Memo) => void;
  onDeleted: () => void;
};

/** A memo, with the way to what it sums up. */
export function MemoReader({ memo, query, onChanged, onDeleted }: MemoReaderProps) {
  // With an empty id, neither the buttons nor the list of origins are shown, as all of them
  // address the memo by it.
  const { id, content } = memo;
  const [source, setSource] = useState<OpenConversation | null>(null);
  const [isEdited, setIsEdited] = useState(false);
  // The editor hook and MemoEditor get the same name. It bears the id, so that memos with
  // different ids do not share a form.
  const form = `memo/${id}`;
  const editor = useEditor({ name: form, isAsked: isEdited, onClose: () => setIsEdited(false) });
  const { attempt, isRunning } = useAttempts();
  const { title, day } = describeMemo(memo);
  const projects = useMemoProjects()(memo);
  // The hooks stand above this early return, since React must meet the same ones in each render.
  if (source) {
    const close = () => setSource(null);
    return (
      <div className="flex h-full flex-col">
        <Button look="quiet" size="small" className="mt-2 ml-1.5 self-start" onClick={close}>
          <ArrowLeft /> Back to the memo
        </Button>
        <ConversationReader conversation={source} query="" onClose={close} />
      </div>
    );
  }

  const save = async (text: string) => {
    // If this request fails, the error leaves the function here, and the parent keeps the old
    // text.
    await sendJson('PUT', `/api/memo/${encodeURIComponent(id)}`, { content: text });
    // The parent may hold this memo in its own state, which loading the list again would not
    // refresh.
    onChanged({ ...memo, content: text });
    await reloadAnswers('/api/list-memos');
  };
  const remove = () =>
    attempt('The memo was not deleted', async () => {
      await archiveMemories([id], 'The memo');
      // Comes before the reload, so that the parent lets go of its own copy. Otherwise it would
      // put the deleted memo back on top of the new list.
      onDeleted();
      await reloadAnswers('/api/list-memos');
    });

  // When nothing is cut off, the very same content comes back, so comparing the two tells whether
  // a title line was removed.
  const text = textBelow(title, content);
  // Where it begins without a title, its first words are not said twice.
  const isTitled = text !== content;
  const plain = toPlainText(text);
  return (
    <ReaderFrame
      title={isTitled ? title : day ? `Memo of ${day}` : 'Memo'}
      facts={joinFacts(
        isTitled && day,
        projects === GLOBAL ? `${GLOBAL} (${OF_NO_SINGLE_PROJECT})` : projects,
      )}
      content={plain}
      initialQuery={pickTerm(plain, query)}
      actions={
        id && (
          <>
            <IconButton label="Edit this memo" size="small" onClick={() => setIsEdited(true)}>
              <Pencil />
            </IconButton>
            <IconButton label="Delete this memo" size="small" isBusy={isRunning()} onClick={remove}>
              <Trash2 />
            </IconButton>
          </>
        )
      }
    >
      {(findTerm, currentMatch) => (
        <div className="flex max-w-3xl flex-col gap-6">
          {editor.isOpen ? (
            <MemoEditor name={form} content={content} onSave={save} onClose={editor.close} />
          ) : (
            <div className="text-base leading-relaxed">
              <RecordText text={text} findTerm={findTerm} currentMatch={currentMatch} />
            </div>
          )}
          {id && !editor.isOpen && <SummedUp memoId={id} onOpen={setSource} />}
        </div>
      )}
    </ReaderFrame>
  );
}

/** Memos begin with their title, which the reader shows above. */
function textBelow(title: string, content: string): string {
  // With the content "Trip\nWe left early." and the title "Trip", end is 4, the first line
  // matches, and "We left early." is returned.
  const text = content.trimStart();
  const end = text.indexOf('\n');
  // Without a line break end is -1 and this slice is of no use, but the return below then gives
  // back the whole content anyway.
  const first = toPlainText(text.slice(0, end)).trim();
  // A first point of a list belongs to the others, unless it is a heading too.
  const isPoint = first.startsWith('•') && !text.startsWith('#');
  // The first line may hold something before the title, hence endsWith. If only blanks follow it,
  // the whole content is returned, so that the reader is not left empty.
  return end > 0 && !isPoint && first.endsWith(title) ? text.slice(end).trim() || content : content;
}

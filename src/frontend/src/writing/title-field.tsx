/*
 * Shows the editable title of the open piece, with the draft's word count and a title meter below
 * it. Each keystroke goes straight into the shared piece, while the heading in the draft is
 * brought in line only on blur or Enter. A ref remembers the title last seen there, so that
 * leaving the field unchanged does nothing.
 */
import { useRef } from 'react';
import { countWords } from '#shared/texts/count-words.js';
import { TitleMeter } from './brief/title-meter.js';
import { usePiece, useWriting, useWritingState } from './state/use-writing.js';

/** The title, which the heading of the draft follows once the field is left. */
export function TitleField() {
  const writing = useWriting();
  const { title, draft, brief, finalizeOutput } = usePiece();
  const isNew = useWritingState((state) => state.isCreating);
  // A ref, since moving this mark must not cause a render.
  const titleBefore = useRef(title);
  const finish = () => {
    if (title === titleBefore.current) return;
    titleBefore.current = title;
    void writing.syncTitleToDraft();
  };
  return (
    <div className="min-w-0 flex-1 basis-72">
      <input
        aria-label="Title"
        // biome-ignore lint/a11y/noAutofocus: whoever has begun a piece goes on here
        autoFocus={isNew}
        placeholder="Untitled"
        maxLength={300}
        value={title}
        onFocus={() => {
          titleBefore.current = title;
        }}
        onChange={({ target }) => writing.editPiece({ title: target.value })}
        onBlur={finish}
        onKeyDown={(event) => {
          // Enter moves the focus to the draft, which blurs this field and calls finish a second
          // time. The first call has already moved the mark, so the second finds equal titles and
          // the heading is synced once.
          if (event.key !== 'Enter') return;
          // The key would also begin a line in the draft.
          event.preventDefault();
          finish();
          writing.editor.getHandle()?.focus();
        }}
        className="-mx-2 w-[calc(100%+1rem)] rounded-md border border-transparent bg-transparent px-2 font-semibold text-xl leading-8 placeholder:text-ink-faint hover:border-line-strong"
      />
      <div className="flex flex-wrap items-center gap-x-4 text-ink-soft text-sm">
        <span className="tabular-nums">
          {countWords(draft).toLocaleString()} / {brief.targetLength.toLocaleString()} words
        </span>
        <TitleMeter text={title} isFinal={finalizeOutput !== null} />
      </div>
    </div>
  );
}

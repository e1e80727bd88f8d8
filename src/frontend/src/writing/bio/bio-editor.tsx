/*
 * Lays out one open bio: title and buttons above, the draft in the middle, and the settings beside
 * it or, when narrow, in its place. Title and draft live in the document's text store, and typing
 * goes back there through `edit` and `noteTyping`, so there is no second copy to keep in step.
 * Writer and error come from the document's other store; the writer disables Generate and decides
 * what covers the draft. While mounted, the editor has joined the document, so rewrites begun
 * elsewhere show here as well.
 */
import { ArrowLeft, SlidersHorizontal } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { SavingNote } from '#lib/documents/saving-note.js';
import { Button, IconButton } from '#lib/ui/button.js';
import { Main } from '#lib/ui/main.js';
import { Notice } from '#lib/ui/notice.js';
import { RichText } from '#lib/ui/rich-text/rich-text.js';
import { Split } from '#lib/ui/split.js';
import { StopButton } from '#lib/ui/stop-button.js';
import { useIsNarrow } from '#lib/ui/use-is-narrow.js';
import { useLeftWords } from '#lib/work/left-words.js';
import { AssistantCover, LeftWordsCover, WritingCover } from '../editor-cover.js';
import { type BioDocument, nameBioErrand, WRITERS } from './bio-document.js';
import { BioKind } from './bio-kind.js';
import { BioMenu } from './bio-menu.js';
import { nameBio } from './bio-options.js';
import { BioSettings } from './bio-settings.js';
import { BioWorkshop } from './bio-workshop.js';
import { CopyBioButton } from './copy-bio-button.js';

type BioEditorProps = {
  document: BioDocument;
  onDelete: () => void;
  onBack: () => void;
};

export function BioEditor({ document, onDelete, onBack }: BioEditorProps) {
  const { text } = document;
  // Takes the whole item, so a change to one of its other fields draws this anew, too.
  const { title, draft, preset } = text.state(({ item }) => item);
  const { writer, error } = document.state();
  // Asks about both errands, since either may have left words behind. They are shown when nobody
  // is writing.
  const leftWords = useLeftWords(WRITERS.map((each) => nameBioErrand(text.id(), each)));
  const frame = useRef<HTMLElement>(null);
  // Goes by the editor's own element, handed over as a ref, and not by the window.
  const isNarrow = useIsNarrow(frame, 820);
  // Matters in the narrow layout, where one pane is shown at a time. With room for both, `only` is
  // undefined and this is ignored.
  const [isSettingUp, setIsSettingUp] = useState(false);
  // Whitespace counts as no draft. Without a draft Generate is the primary button; with one, Copy
  // takes that part.
  const hasDraft = draft.trim() !== '';
  // `join` returns the way to end it, which the effect hands on as its cleanup. Without that,
  // failures would go on being written to the notice of an editor that is gone instead of becoming
  // toasts.
  useEffect(() => document.join(), [document]);

  // The rich text gets the draft as `initialText`, read straight from the store and not from the
  // subscribed `draft` above; it reports typing through `noteTyping` and is known to the document
  // through `attach`. Its covers have an order: the assistant, then a running errand, then words
  // left behind. Stop is offered for generate and refine but not for the assistant, whose work is
  // not among the errands that `stop` names.
  return (
    <Main ref={frame} className="flex h-full min-w-0 flex-col overflow-y-auto">
      <header className="relative flex flex-wrap items-center gap-x-3 gap-y-2 border-line border-b py-3 pr-4 pl-10">
        <IconButton label="All bios" size="small" className="absolute top-3.5 left-2" onClick={onBack}>
          <ArrowLeft />
        </IconButton>
        <input
          aria-label="Title"
          placeholder={nameBio({ title: '', preset })}
          maxLength={200}
          value={title}
          onChange={({ target }) => text.edit({ title: target.value })}
          className="-ml-2 min-w-0 flex-1 basis-52 rounded-md border border-transparent bg-transparent px-2 font-semibold text-xl leading-8 placeholder:text-ink-faint hover:border-line-strong"
        />
        <div className="flex items-center gap-1.5">
          <SavingNote document={text} />
          <Button
            look={hasDraft ? 'secondary' : 'primary'}
            isBusy={writer === 'generate'}
            disabled={writer !== null}
            title="Write it from what Kestrelbay knows of you"
            onClick={() => void document.generate()}
          >
            {writer === 'generate' ? 'Generating…' : 'Generate'}
          </Button>
          <StopButton
            size="normal"
            errand={{
              isRunning: writer !== null && writer !== 'assistant',
              isStopping: false,
              stop: document.stop,
            }}
          />
          {/* Always there, so that its neighbours stay where they are while somebody types. */}
          <CopyBioButton draft={draft} size="normal" look={hasDraft ? 'primary' : 'secondary'} />
          {isNarrow && (
            <IconButton
              label={isSettingUp ? 'Show the draft' : 'Length and sources'}
              aria-pressed={isSettingUp}
              onClick={() => setIsSettingUp(!isSettingUp)}
            >
              <SlidersHorizontal />
            </IconButton>
          )}
          <BioMenu document={document} onDelete={onDelete} />
        </div>
      </header>
      {error && (
        <div className="px-4 pt-3">
          <Notice tone="bad" onDismiss={() => document.state.setState({ error: null })}>
            {error}
          </Notice>
        </div>
      )}
      <div className="min-h-0 flex-1">
        <Split
          name="bio-settings"
          label="Settings"
          isAtEnd
          startWidth={320}
          minWidth={260}
          side={<BioSettings document={document} />}
          main={
            <div className="flex min-h-0 flex-1 flex-col">
              <BioKind document={document} />
              <div className="fills-rest">
                <RichText
                  ref={text.attach}
                  label="Draft"
                  format="markdown"
                  initialText={text.state.getState().item.draft}
                  placeholder="Write here, or choose what may be told and press Generate."
                  onChange={text.noteTyping}
                  cover={
                    writer === 'assistant' ? (
                      <AssistantCover />
                    ) : writer ? (
                      <WritingCover
                        errand={nameBioErrand(text.id(), writer)}
                        label="A new draft is being written."
                      />
                    ) : leftWords ? (
                      <LeftWordsCover words={leftWords} />
                    ) : null
                  }
                />
              </div>
              <BioWorkshop document={document} />
            </div>
          }
          only={isNarrow ? (isSettingUp ? 'side' : 'main') : undefined}
        />
      </div>
    </Main>
  );
}

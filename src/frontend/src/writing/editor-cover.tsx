import type { ReactNode } from 'react';
import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { EditingSign } from '#lib/sun/editing-sign.js';
import { LoadingState } from '#lib/ui/states.js';
import { ErrandText } from '#lib/work/errand-text.js';
import { useErrandWords } from '#lib/work/use-errand-words.js';
import { usePiece } from './state/use-writing.js';
import { nameStep } from './state/writing-requests.js';

/** Lies over the draft while Lumora writes in it. */
export function AssistantCover() {
  return (
    <EditingSign>
      A checkpoint of your current draft is saved automatically; you can roll back from Revision History if
      you want to.
    </EditingSign>
  );
}

/** The same while a step gives the piece another draft. */
export function RewritingCover() {
  const { id, draft } = usePiece();
  return (
    <WritingCover
      errand={nameStep('draft', id)}
      label={
        draft.trim()
          ? 'A new draft is being written. The present one stays in the history.'
          : 'The first draft is being written.'
      }
    />
  );
}

/** Lies over a text that a model writes anew, and shows the new one as it grows. */
export function WritingCover({ errand, label }: { errand: string; label: string }) {
  const hasBegun = useErrandWords(errand).trim() !== '';
  if (!hasBegun) {
    return (
      <div className="rounded-lg border border-line bg-panel">
        <LoadingState label={label} />
      </div>
    );
  }
  return (
    <Page>
      <ErrandText errand={errand} />
      <LoadingState label={label} />
    </Page>
  );
}

/** What has come of a text whose server has gone. The next start of the application has it, too. */
export function LeftWordsCover({ words }: { words: string }) {
  return (
    <Page>
      <MarkdownLite text={words} />
    </Page>
  );
}

function Page({ children }: { children: ReactNode }) {
  return (
    <div className="size-full overflow-y-auto bg-ground">
      <div className="mx-auto max-w-[46rem] px-8 py-6 text-lg leading-relaxed">{children}</div>
    </div>
  );
}

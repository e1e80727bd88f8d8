/*
 * Lists the recorded rewrites of a draft and lets the user return to the text before one of them.
 * Rolling back asks first, then replaces the draft through the document's text, as an edit of the
 * bio and not as a server errand.
 */
import { Button } from '#lib/ui/button.js';
import { Folded } from '#lib/ui/folded.js';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { SubjectItem, SubjectName } from '#lib/ui/subject.js';
import { confirm } from '#lib/window/confirm.js';
import type { BioRefinement } from '#shared/profile/bios.js';
import { shortenText } from '#shared/texts/cut-text.js';
import type { BioDocument } from './bio-document.js';

/** As much of an instruction as a question can hold. */
const SHOWN_LENGTH = 60;
const PREVIEW_LENGTH = 140;

/** How the draft was rewritten, and the way back from each change. */
export function BioHistory({ document }: { document: BioDocument }) {
  // A bio without the field is treated like one with an empty history.
  const history = document.text.state(({ item }) => item.refinementHistory) ?? [];
  // Disables rolling back while somebody writes, so that the two do not compete for the draft.
  const isWritten = document.state(({ writer }) => writer !== null);
  if (history.length === 0) return null;
  // Goes back to before the chosen entry, which also undoes the later ones. `before` may be empty,
  // and then the draft becomes empty.
  const rollBack = async ({ instruction, before }: BioRefinement) => {
    const isWanted = await confirm({
      title: 'Roll back the draft?',
      message: `Roll back to the version before "${shortenText(instruction, SHOWN_LENGTH)}"?`,
      confirmLabel: 'Roll back',
    });
    if (isWanted) await document.text.replace((bio) => ({ ...bio, draft: before }));
  };
  // `toReversed` gives a copy. Turning the array round in place would change the one held in the
  // store.
  return (
    <Folded label={`Revision History (${history.length})`}>
      <ul className="flex flex-col gap-5 text-sm">
        {history.toReversed().map((entry) => (
          <SubjectItem key={entry.id} className="flex flex-col items-start gap-1.5 break-words">
            <p>
              <SubjectName>{entry.instruction}</SubjectName>{' '}
              <span className="text-ink-faint text-xs">
                <RelativeTime time={entry.timestamp} />
              </span>
            </p>
            <p className="text-ink-faint text-xs">
              Before: {shortenText(entry.before, PREVIEW_LENGTH) || 'nothing'}
            </p>
            <Button size="small" disabled={isWritten} onClick={() => void rollBack(entry)}>
              Roll back
            </Button>
          </SubjectItem>
        ))}
      </ul>
    </Folded>
  );
}

/*
 * Shows the central statement of the ikigai, lets the user rewrite it, and switches the guiding
 * star. Every change goes out through `edit` as an operation with a name, and the panel then shows
 * whatever the `ikigai` prop holds; it keeps no copy of the statement. Its own state covers only
 * what is open: the editor and the evidence. While the editor is open, it takes the place of the
 * statement and its evidence, but the suggestion and the star stay in reach.
 */
import { Pencil, Star } from 'lucide-react';
import { useState } from 'react';
import { useEditor } from '#lib/forms/begun-forms.js';
import { Button } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import { PassageField } from '#lib/ui/passage-field.js';
import type { IkigaiDocument } from '#shared/profile/ikigai.js';
import { TEXT_LIMITS } from '#shared/texts/text-limits.js';
import { IKIGAI_REGIONS } from './ikigai-regions.js';
import { Receipts, ReceiptsButton } from './receipts.js';
import type { EditIkigai } from './use-ikigai.js';

/** The form in which it is edited. */
const STATEMENT = 'ikigai-statement';

type CenterPanelProps = { ikigai: IkigaiDocument; edit: EditIkigai };

/** The one sentence in the middle, and whether every conversation is told it. */
export function CenterPanel({ ikigai, edit }: CenterPanelProps) {
  // The star's button sends the opposite of the `guidingStar` shown, as a definite value and not
  // as a toggle, so sending the same operation twice ends in the same state.
  const { center, guidingStar } = ikigai;
  // `suggestion` is offered only when the user has edited the statement and the two differ;
  // otherwise the line would repeat what already stands above it. Taking it sends the same
  // `set-center` operation as saving one's own words. An empty `statement` shows as a dash, and
  // the button's label then says "the statement" in its place.
  const { statement, evidence, editedByUser, suggestion } = center;
  const { title, blurb, color } = IKIGAI_REGIONS.center;
  // Only the wish to edit. Whether the field is really shown is up to `editor.isOpen`, and closing
  // must clear this again through `onClose`.
  const [isAsked, setIsAsked] = useState(false);
  // Lives here and not in the receipts, because the button that toggles them and the list itself
  // are drawn in separate places. It also outlasts the editor: receipts that were open before an
  // edit are open after it.
  const [isProven, setIsProven] = useState(false);
  // The hook and the `PassageField` below are given the same name, `STATEMENT`; keep the two in
  // step.
  const editor = useEditor({ name: STATEMENT, isAsked, onClose: () => setIsAsked(false) });
  return (
    <section aria-label="Your ikigai" className="flex flex-col gap-4 px-3">
      <header className="flex items-center gap-2">
        <span aria-hidden className="size-2.5 shrink-0 rounded-full" style={{ background: color }} />
        <h2 className="font-semibold">{title}</h2>
        <p className="text-ink-faint text-xs">{blurb}</p>
      </header>
      {editor.isOpen ? (
        <PassageField
          name={STATEMENT}
          label="Statement"
          start={statement}
          maxLength={TEXT_LIMITS.ikigaiStatement}
          onSave={(text) => edit({ op: 'set-center', statement: text })}
          onClose={editor.close}
        />
      ) : (
        <div>
          <button
            type="button"
            aria-label={`Edit ${statement || 'the statement'}`}
            title="Edit — your words replace the AI's, and stay through every redraw"
            onClick={() => setIsAsked(true)}
            className="group/statement -mx-3 -mt-2 min-w-0 rounded-lg px-3 py-2 text-left hover:bg-raised"
          >
            <span className="text-balance break-words font-serif text-2xl leading-9">
              {statement ? `“${statement}”` : '—'}
            </span>
            <Pencil
              aria-hidden
              className="ml-2 inline size-4 text-ink-faint opacity-0 group-hover/statement:opacity-100 group-focus-visible/statement:opacity-100"
            />
          </button>
          {(evidence.length > 0 || editedByUser) && (
            <p className="flex items-center gap-2 text-ink-faint text-xs">
              <ReceiptsButton evidence={evidence} isOpen={isProven} onToggle={setIsProven} />
              {editedByUser && 'in your own words'}
            </p>
          )}
          {isProven && <Receipts evidence={evidence} />}
        </div>
      )}
      {editedByUser && suggestion && suggestion !== statement && (
        <p className="text-ink-soft text-sm">
          Latest AI suggestion: <i>“{suggestion}”</i>{' '}
          <Button
            size="small"
            className="ml-1"
            onClick={() => void edit({ op: 'set-center', statement: suggestion })}
          >
            use this
          </Button>
        </p>
      )}
      <div className="flex flex-wrap items-start gap-x-4 gap-y-2">
        <Button
          aria-pressed={guidingStar}
          className={classNames('shrink-0', guidingStar && 'border-sun! text-sun')}
          onClick={() => void edit({ op: 'set-guiding-star', enabled: !guidingStar })}
        >
          <Star className={classNames(guidingStar && 'fill-sun')} /> Guiding star {guidingStar ? 'on' : 'off'}
        </Button>
        <p className="min-w-64 flex-1 text-ink-faint text-xs">
          When on, this statement travels with every conversation as one quiet line of context — a star to
          steer by, never a script. Off by default; yours to carry or set down.
        </p>
      </div>
    </section>
  );
}

/*
 * Draws one uploaded draft as a row with its base button, a title that can be edited, its length
 * and a button that removes it. The row keeps nothing itself: a change goes to the composition by
 * the draft's id, and the new title comes back as a prop.
 */
import { X } from 'lucide-react';
import { IconButton } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import { SubjectItem, SubjectName } from '#lib/ui/subject.js';
import { countWords } from '#shared/texts/count-words.js';
import { BaseChoice } from './base-choice.js';
import type { UploadedDonor } from './donors.js';
import type { Composition } from './use-compose.js';

/**
 * The position is the draft's place in the list and gives its letter. It shifts when an earlier
 * draft is removed, which is why changes are made by id.
 */
type DonorDraftRowProps = { draft: UploadedDonor; position: number; composition: Composition };

export function DonorDraftRow({ draft, position, composition }: DonorDraftRowProps) {
  const { baseIndex, isComposing, setBaseId, renameDraft, removeDraft } = composition;
  const { id, title, content, filename } = draft;
  // Compared by place and not by baseId, since baseIndex falls back to 0: the first row is marked
  // even when nobody has chosen a base.
  const isBase = position === baseIndex;
  return (
    <SubjectItem
      className={classNames(
        'flex items-center gap-3 rounded-md border px-3 py-2',
        isBase ? 'border-sun bg-raised' : 'border-line',
      )}
    >
      <BaseChoice {...{ position, isBase }} disabled={isComposing} onChoose={() => setBaseId(id)} />
      <div className="min-w-0 flex-1">
        <input
          aria-label={`Title of ${filename}`}
          placeholder="Untitled draft"
          maxLength={200}
          value={title}
          disabled={isComposing}
          onChange={({ target }) => renameDraft(id, target.value)}
          className="w-full rounded-sm bg-transparent text-sm placeholder:text-ink-faint"
        />
        <p className="truncate text-ink-faint text-xs">
          {countWords(content)} words · <SubjectName>{filename || 'uploaded'}</SubjectName>
        </p>
      </div>
      <IconButton
        label="Remove this donor"
        size="small"
        disabled={isComposing}
        onClick={() => removeDraft(id)}
      >
        <X />
      </IconButton>
    </SubjectItem>
  );
}

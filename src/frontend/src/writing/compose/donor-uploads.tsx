/*
 * Shows the uploaded drafts in the order in which they were added, with the button that adds more.
 * Files go to addDrafts, which reads them and appends what can be used, and the list is then drawn
 * anew from the composition, a row for each draft.
 */
import { Upload } from 'lucide-react';
import { Captioned } from '#lib/ui/captioned.js';
import { ChooseFilesButton } from '../sources/choose-files-button.js';
import { DonorDraftRow } from './donor-draft-row.js';
import { MAX_DONORS } from './donors.js';
import type { Composition } from './use-compose.js';

export function DonorUploads({ composition }: { composition: Composition }) {
  // The button is disabled at four drafts and while composing. Below four a user can still pick
  // more files than there is room for, and addDrafts then takes the first ones and names the rest.
  const { drafts, isComposing, isUploading, addDrafts } = composition;
  return (
    <Captioned
      title={`Donor Drafts (${drafts.length}/${MAX_DONORS})`}
      actions={
        <ChooseFilesButton
          accept=".txt,.md,.markdown,.docx"
          isMultiple
          isBusy={isUploading}
          disabled={isComposing || drafts.length >= MAX_DONORS}
          onFiles={(files) => void addDrafts(files)}
        >
          {!isUploading && <Upload />} Add draft (.txt, .md, .docx)
        </ChooseFilesButton>
      }
    >
      {drafts.length === 0 ? (
        <p className="rounded-md border border-line border-dashed p-4 text-ink-faint text-sm">
          Add at least 2 drafts to compose from. Each must be at least 100 characters.
        </p>
      ) : (
        <div className="flex flex-col gap-2">
          <ul className="flex flex-col gap-1">
            {drafts.map((draft, position) => (
              <DonorDraftRow key={draft.id} {...{ draft, position, composition }} />
            ))}
          </ul>
          <p className="text-ink-faint text-xs">
            The <strong>base draft</strong> contributes structural bones (header order, argument arc). Other
            drafts contribute donor elements per your guidance.
          </p>
        </div>
      )}
    </Captioned>
  );
}

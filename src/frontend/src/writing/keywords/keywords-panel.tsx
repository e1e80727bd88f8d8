/*
 * Shows the main and related keywords of the open piece as editable fields, with a button that
 * opens the finder dialog. The keywords are read from the piece and changes go back through
 * editPiece, so no second copy is kept here that could drift from it. The rows of the finder write
 * to the same two fields of the piece.
 */
import { Search } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { Captioned } from '#lib/ui/captioned.js';
import { TextField } from '#lib/ui/field.js';
import { TagInput } from '#lib/ui/tag-input.js';
import { usePiece, useWriting } from '../state/use-writing.js';
import { KeywordFinder } from './keyword-finder.js';
import { MAX_RELATED } from './use-keyword-actions.js';

/** What the piece should be found by. */
export function KeywordsPanel() {
  const { targetKeyword, relatedKeywords } = usePiece();
  const { editPiece } = useWriting();
  // Controls just the visibility. The finder is rendered either way, which is how its results
  // outlast closing.
  const [isFinding, setIsFinding] = useState(false);
  return (
    <Captioned
      title="Keywords"
      actions={
        <Button size="small" onClick={() => setIsFinding(true)}>
          <Search /> Find keywords
        </Button>
      }
    >
      <div className="flex flex-col gap-4">
        <TextField
          label="Main keyword"
          maxLength={120}
          placeholder="What should people search for?"
          value={targetKeyword}
          onChange={({ target }) => editPiece({ targetKeyword: target.value })}
        />
        <TagInput
          label="Related keywords"
          tags={relatedKeywords}
          maxTags={MAX_RELATED}
          onChange={(keywords) => editPiece({ relatedKeywords: keywords })}
        />
      </div>
      <KeywordFinder isOpen={isFinding} onClose={() => setIsFinding(false)} />
    </Captioned>
  );
}

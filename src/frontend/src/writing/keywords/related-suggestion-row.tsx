/*
 * Draws one table row for a related phrase, with its figures and a button that adds it to the
 * piece's related keywords. Whether it is already listed is read from the piece on each render and
 * not remembered here.
 */
import { Button } from '#lib/ui/button.js';
import type { KeywordRow } from '#shared/writing/writing-sources.js';
import { CompetitionBar } from './competition-bar.js';
import { FigureCells } from './keyword-table.js';
import { useKeywordActions } from './use-keyword-actions.js';

export function RelatedSuggestionRow({ suggestion }: { suggestion: KeywordRow }) {
  // Competition is a fraction; beside the bar it appears as a whole percentage, 0.456 as 46%.
  const { phrase, volume, cpc, competition } = suggestion;
  // A full list disables the button in every row.
  const { isRelated, isFull, addRelated } = useKeywordActions();
  const isListed = isRelated(phrase);
  return (
    <tr>
      <td className="truncate" title={phrase}>
        {phrase}
      </td>
      <FigureCells volume={volume} cpc={cpc} />
      <td>
        <div className="flex items-center gap-2 text-ink-faint text-xs tabular-nums">
          <CompetitionBar competition={competition} />
          {Math.round(competition * 100)}%
        </div>
      </td>
      <td>
        <Button
          size="small"
          disabled={isListed || isFull}
          title={isListed ? 'Already in list' : 'Add to related keywords'}
          onClick={() => addRelated(phrase)}
        >
          {isListed ? '✓' : 'Add'}
        </Button>
      </td>
    </tr>
  );
}

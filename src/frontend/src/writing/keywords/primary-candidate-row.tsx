/*
 * Draws one table row for a suggested main keyword: the phrase with its rationale, its figures,
 * and buttons to make it the target or a related keyword. What the buttons say and whether they
 * can be pressed is worked out from the piece's keywords on each render, so the row holds no
 * state.
 */
import { Button } from '#lib/ui/button.js';
import type { PrimaryKeywordAnswer } from '#shared/writing/writing-sources.js';
import { CompetitionBar } from './competition-bar.js';
import { FigureCells } from './keyword-table.js';
import { useKeywordActions } from './use-keyword-actions.js';

export function PrimaryCandidateRow({
  candidate,
}: {
  candidate: PrimaryKeywordAnswer['candidates'][number];
}) {
  const { phrase, volume, cpc, competition, rationale } = candidate;
  const actions = useKeywordActions();
  // Compared without regard to case or outer spaces, so a target typed as "Running Shoes" marks
  // the row "running shoes".
  const isTarget = actions.isTarget(phrase);
  // The two roles are not symmetrical: a related phrase can still become the target, but the
  // target cannot be added as related.
  const isRelated = actions.isRelated(phrase);
  return (
    <tr>
      <td>
        <p className="truncate font-medium" title={phrase}>
          {phrase}
        </p>
        {rationale && <p className="break-words text-ink-soft text-xs">{rationale}</p>}
      </td>
      <FigureCells volume={volume} cpc={cpc} />
      <td>
        <CompetitionBar competition={competition} />
      </td>
      <td>
        <div className="flex flex-col gap-1">
          <Button
            size="small"
            disabled={isTarget}
            title={isTarget ? 'Already the target' : 'Set as target keyword'}
            onClick={() => actions.setTarget(phrase)}
          >
            {isTarget ? '✓ Target' : 'Use as target'}
          </Button>
          <Button
            size="small"
            look="quiet"
            disabled={isRelated || isTarget || actions.isFull}
            title={isRelated ? 'Already in related list' : 'Add to related keywords'}
            onClick={() => actions.addRelated(phrase)}
          >
            {isRelated ? '✓ Related' : '+ Related'}
          </Button>
        </div>
      </td>
    </tr>
  );
}

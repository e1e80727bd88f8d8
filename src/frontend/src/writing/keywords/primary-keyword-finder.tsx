/*
 * Shows the search for a main keyword: a form with an optional narrowing text, then errors and
 * messages, a table of candidates, and the facts about the seeds. State and requests live in the
 * finder that the caller passes in; submitting calls its suggest, and the outcome comes back
 * through the same object on a later render.
 */
import { Search } from 'lucide-react';
import { Button } from '#lib/ui/button.js';
import { TextField } from '#lib/ui/field.js';
import { Notice } from '#lib/ui/notice.js';
import { StopButton } from '#lib/ui/stop-button.js';
import { KeywordTable } from './keyword-table.js';
import { PrimaryCandidateRow } from './primary-candidate-row.js';
import { SeedFacts } from './seed-facts.js';
import type { usePrimaryKeyword } from './use-primary-keyword.js';

/** From the brief to the phrases by which the piece could be found, the best first. */
export function PrimaryKeywordFinder({ finder }: { finder: ReturnType<typeof usePrimaryKeyword> }) {
  // The answer is null until there is a result, and its candidates may be absent or empty; in
  // these cases no table is drawn. Candidates keep the order of the answer, and their phrases
  // serve as row keys, so they have to be unique.
  const { narrowSearch, setNarrowSearch, answer, droppedSeeds, message, error, search, suggest } = finder;
  return (
    <div className="flex flex-col gap-4">
      <form
        className="flex items-end gap-2"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load the page anew, losing
          // what was typed and found.
          event.preventDefault();
          void suggest();
        }}
      >
        <TextField
          className="flex-1"
          label="Narrow the search (optional)"
          placeholder="for beginners, in Europe…"
          value={narrowSearch}
          onChange={({ target }) => setNarrowSearch(target.value)}
        />
        <Button type="submit" look="primary" className="h-9!" isBusy={search.isRunning}>
          {!search.isRunning && <Search />} Find keywords
        </Button>
        <StopButton errand={search} size="normal" />
      </form>
      {error && <Notice tone="bad">{error}</Notice>}
      {message && <Notice tone="info">{message}</Notice>}
      {answer && answer.candidates?.length > 0 && (
        <KeywordTable label="Main keywords">
          {answer.candidates.map((candidate) => (
            <PrimaryCandidateRow key={candidate.phrase} candidate={candidate} />
          ))}
        </KeywordTable>
      )}
      <SeedFacts seeds={answer?.seeds} noDataSeeds={answer?.noDataSeeds} droppedSeeds={droppedSeeds} />
    </div>
  );
}

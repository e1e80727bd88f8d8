/*
 * Shows the search for related keywords, which can take two steps: an optional fan-out fills the
 * seed phrases from the brief, and the search then looks around those seeds. The user can edit the
 * seeds in between or type them without any fan-out. State and requests live in the finder from
 * the caller, and both steps report failures through its one error.
 */
import { Search, Sparkles } from 'lucide-react';
import { Button } from '#lib/ui/button.js';
import { Notice } from '#lib/ui/notice.js';
import { StopButton } from '#lib/ui/stop-button.js';
import { TagInput } from '#lib/ui/tag-input.js';
import { KeywordTable } from './keyword-table.js';
import { RelatedSuggestionRow } from './related-suggestion-row.js';
import { SeedFacts } from './seed-facts.js';
import { MAX_SEEDS, type useRelatedKeywords } from './use-related-keywords.js';

/** From seed phrases to what people search for around them. */
export function RelatedKeywordFinder({ finder }: { finder: ReturnType<typeof useRelatedKeywords> }) {
  // The two steps have separate running flags, so each button shows its own progress. The stop
  // button belongs to fanningOut alone, since suggest is a plain request and no errand.
  // Suggestions may be absent from an answer, which then shows its message and seeds without a
  // table.
  const { seeds, setSeeds, answer, error, fanningOut, isSuggesting, fanOut, suggest } = finder;
  return (
    <div className="flex flex-col gap-4">
      <TagInput
        label="Seed phrases"
        hint="Two or three words each, separated by commas."
        tags={seeds}
        maxTags={MAX_SEEDS}
        onChange={setSeeds}
      />
      <div className="flex justify-end gap-2">
        <StopButton errand={fanningOut} size="normal" />
        <Button isBusy={fanningOut.isRunning} onClick={() => void fanOut()}>
          {!fanningOut.isRunning && <Sparkles />} Fan out from brief
        </Button>
        <Button look="primary" isBusy={isSuggesting} onClick={() => void suggest()}>
          {!isSuggesting && <Search />} Find keywords
        </Button>
      </div>
      {error && <Notice tone="bad">{error}</Notice>}
      {answer?.message && <Notice tone="info">{answer.message}</Notice>}
      {answer && answer.suggestions?.length > 0 && (
        <KeywordTable label="Related keywords">
          {answer.suggestions.map((suggestion) => (
            <RelatedSuggestionRow key={suggestion.phrase} suggestion={suggestion} />
          ))}
        </KeywordTable>
      )}
      <SeedFacts seeds={answer?.seeds} noDataSeeds={answer?.noDataSeeds} />
    </div>
  );
}

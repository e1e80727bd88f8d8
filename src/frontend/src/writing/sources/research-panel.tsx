/*
 * Lets the user describe what to look for, starts and stops the search, and lists the pages found.
 * It keeps no state of its own: settings, answer, messages and the running search come in through
 * research, and inputs go back through its change, run and add. The address of a candidate
 * identifies it throughout, as the key of its row and in the question whether it is being added.
 */
import { Search } from 'lucide-react';
import { Button } from '#lib/ui/button.js';
import { Captioned } from '#lib/ui/captioned.js';
import { Choice } from '#lib/ui/choice.js';
import { TextArea, TextField } from '#lib/ui/field.js';
import { Folded } from '#lib/ui/folded.js';
import { Notice } from '#lib/ui/notice.js';
import { Select } from '#lib/ui/select.js';
import { StopButton } from '#lib/ui/stop-button.js';
import { joinFacts } from '#lib/words/join-facts.js';
import type { ResearchAnswer } from '#shared/writing/writing-sources.js';
import { ResearchCandidateRow } from './research-candidate-row.js';
import type { Research } from './use-research.js';

/**
 * The `as const` keeps the values as the literals 'quick' and 'thorough' instead of any string, so
 * the depth that reaches change stays one of the two.
 */
const DEPTHS = [
  { value: 'quick', label: 'Quick' },
  { value: 'thorough', label: 'Thorough' },
] as const;

/**
 * Select works with strings while the settings hold a number. So 10 becomes '10' here, and
 * onChange turns it back with Number.
 */
const COUNTS = [3, 5, 10, 15, 20].map((count) => ({ value: String(count), label: `${count} pages` }));

/**
 * Typed as a Record over the providers of the answer, so a new provider does not compile until it
 * has a name here.
 */
const SERVICES: Record<ResearchAnswer['provider'], string> = {
  tavily: 'Tavily',
  fallback: 'free search services',
};

/** Finds sources on the web. */
export function ResearchPanel({ research }: { research: Research }) {
  // Editing a setting here calls change and nothing more; the search is started by the button
  // alone, through run.
  const { settings, change, answer, message, error, search, run } = research;
  return (
    <Captioned title="Find sources on the web">
      <div className="flex flex-col gap-4">
        <TextArea
          label="What are you looking for?"
          rows={2}
          placeholder="Studies, figures, an opposite view…"
          value={settings.narrowDirection}
          onChange={({ target }) => change({ narrowDirection: target.value })}
        />
        <div className="flex items-center gap-3">
          <Button size="small" isBusy={search.isRunning} onClick={() => void run()}>
            {!search.isRunning && <Search />} {search.isRunning ? 'Searching…' : 'Find pages'}
          </Button>
          <StopButton errand={search} />
        </div>
        {error && <Notice tone="bad">{error}</Notice>}
        {message && <Notice tone="info">{message}</Notice>}
        {answer && answer.queries?.length > 0 && (
          <p className="break-words text-ink-faint text-xs">{describeSearch(answer)}</p>
        )}
        <ul className="flex flex-col">
          {answer?.candidates?.map((candidate) => (
            <ResearchCandidateRow
              key={candidate.url}
              candidate={candidate}
              isAdding={research.isAdding(candidate.url)}
              onAdd={() => void research.add(candidate)}
            />
          ))}
        </ul>
        <Folded label="How to search">
          <Choice
            label="Search"
            isLabelHidden
            options={DEPTHS}
            value={settings.searchDepth}
            onChange={(searchDepth) => change({ searchDepth })}
          />
          <Select
            label="How many"
            value={String(settings.resultCount)}
            options={COUNTS}
            onChange={(count) => change({ resultCount: Number(count) })}
          />
          <TextField
            label="Not from these sites"
            placeholder="example.com, example.org"
            value={settings.excludedDomains}
            onChange={({ target }) => change({ excludedDomains: target.value })}
          />
        </Folded>
      </div>
    </Captioned>
  );
}

/**
 * Tells what was really searched, from the answer and not from the settings, which may have been
 * edited since. With Tavily and the queries solar and wind, the first part reads: Searched Tavily
 * for "solar", "wind". The second part is false when no hosts were excluded.
 */
function describeSearch({ queries, provider, excludedHosts }: ResearchAnswer): string {
  return joinFacts(
    `Searched ${SERVICES[provider]} for ${queries.map((query) => `"${query}"`).join(', ')}`,
    excludedHosts.length > 0 && `Not from ${excludedHosts.join(', ')}`,
  );
}

import { Scale } from 'lucide-react';
import { useState } from 'react';
import type { DecisionList, DecisionSummary } from '../../../shared/agent-records.js';
import { formatMoment } from '../lib/format-times.js';
import { Button } from '../lib/ui/button.js';
import { Captioned } from '../lib/ui/captioned.js';
import { FoldingRow } from '../lib/ui/list/folding-row.js';
import { RowList } from '../lib/ui/list/row-list.js';
import { Notice } from '../lib/ui/notice.js';
import { RelativeTime } from '../lib/ui/relative-time.js';
import { SearchField } from '../lib/ui/search-field.js';
import { EmptyState, LoadingState } from '../lib/ui/states.js';
import { useAnswer, useLastAnswer } from '../lib/use-answer.js';
import { formatRelative } from './format-relative.js';

/** What agents have decided on the user's behalf, and why. */
export function DecisionsTab({ profileId }: { profileId: string }) {
  const [text, setText] = useState('');
  const [query, setQuery] = useState('');
  const [openId, setOpenId] = useState<string | null>(null);
  const { data, error, isLoading } = useAnswer<DecisionList>(pathOf(profileId, query), {
    failure: 'The decisions could not be loaded',
  });
  const search = (wanted: string) => setQuery(wanted.trim());
  const decisions = useLastAnswer(data)?.decisions ?? [];

  return (
    <div className="flex flex-col gap-4">
      <div className="flex gap-2">
        <SearchField
          label="Search decisions"
          placeholder="Search decisions..."
          value={text}
          onChange={setText}
          onSearch={search}
          className="w-96 max-w-full"
        />
        <Button className="h-9!" onClick={() => search(text)}>
          Search
        </Button>
      </div>
      {error && <Notice tone="bad">{error}</Notice>}
      {isLoading && decisions.length === 0 && <LoadingState label="Loading decisions..." />}
      {!isLoading && !error && decisions.length === 0 && (
        <EmptyState
          icon={<Scale />}
          title={query ? `No decision matches “${query}”` : 'No decisions logged yet.'}
          hint={!query && 'Agents log decisions using the MCP decision tools.'}
        />
      )}
      {decisions.length > 0 && (
        <RowList label="Decisions">
          {decisions.map((decision) => (
            <DecisionRow
              key={decision.pageId}
              decision={decision}
              isOpen={decision.pageId === openId}
              onToggle={() => setOpenId(decision.pageId === openId ? null : decision.pageId)}
            />
          ))}
        </RowList>
      )}
    </div>
  );
}

function DecisionRow({
  decision: { topic, choice, rationale, timestamp },
  isOpen,
  onToggle,
}: {
  decision: DecisionSummary;
  isOpen: boolean;
  onToggle: () => void;
}) {
  return (
    <FoldingRow
      isOpen={isOpen}
      onToggle={onToggle}
      summary={
        <>
          <span className="min-w-0 flex-1">
            <span className="block truncate font-medium">{topic}</span>
            {choice && <span className="block truncate text-ink-faint text-sm">{firstLine(choice)}</span>}
          </span>
          <span className="shrink-0 text-ink-faint text-xs">
            <RelativeTime time={timestamp} format={formatRelative} />
          </span>
        </>
      }
    >
      <div className="flex max-w-3xl flex-col gap-3">
        {choice && <Passage title="Choice" text={choice} />}
        {rationale && <Passage title="Rationale" text={rationale} />}
        {timestamp && <p className="text-ink-faint text-xs">{formatMoment(timestamp)}</p>}
      </div>
    </FoldingRow>
  );
}

function Passage({ title, text }: { title: string; text: string }) {
  return (
    <Captioned title={title}>
      <p className="whitespace-pre-wrap break-words text-ink-soft">{text}</p>
    </Captioned>
  );
}

function pathOf(profileId: string, query: string): string {
  const profile = `whole=true&profileId=${encodeURIComponent(profileId)}`;
  return query
    ? `/api/decisions/search?q=${encodeURIComponent(query)}&${profile}`
    : `/api/decisions/list?limit=50&${profile}`;
}

function firstLine(text: string): string {
  return text.trimStart().split('\n', 1)[0]!;
}

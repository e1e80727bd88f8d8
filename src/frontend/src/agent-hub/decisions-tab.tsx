/*
 * Shows the decisions of a profile as a list beside a reader, either page by page or as the result
 * of a search. The typed `text` becomes a `query` only when a search is started; `query` and
 * `page` then make the path that is fetched. Decisions can be corrected in the reader, and a saved
 * change reloads the answers under `/api/decisions/`, so list and reader both show what the server
 * now holds.
 */
import { Scale } from 'lucide-react';
import { useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { reloadAnswers, useAnswer, useLastAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Pager } from '#lib/ui/pager.js';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { SearchField } from '#lib/ui/search-field.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import { formatMoment } from '#lib/words/format-times.js';
import { joinFacts } from '#lib/words/join-facts.js';
import type { DecisionList, DecisionSummary } from '#shared/agents/agent-records.js';
import { toPreview } from '#shared/markdown/plain-text.js';
import { EditablePassage } from './editable-passage.js';
import { formatRelative } from './format-relative.js';
import { listPageActions } from './page-actions.js';
import { RecordArticle } from './record-article.js';
import { RecordReader } from './record-reader.js';

/**
 * Both the `limit` of a request and the divisor for the page count, which must agree: 120
 * decisions make `Math.ceil(120 / 50)`, so 3 pages.
 */
const PAGE_SIZE = 50;

/** What was decided with agents, and why. */
export function DecisionsTab({ profileId }: { profileId: string }) {
  // What stands in the field. It is kept apart from `query` so that typing alone sends no request.
  const [text, setText] = useState('');
  const [query, setQuery] = useState('');
  const [page, setPage] = useState(1);
  // Goes back to page 1, since the page reached in one list means nothing in another. Searching
  // for blanks sets an empty query, which brings back the full list.
  const search = (wanted: string) => {
    setQuery(wanted.trim());
    setPage(1);
  };
  const { data, error, isLoading, reload } = useAnswer<DecisionList>(pathOf(profileId, query, page), {
    failure: 'The decisions could not be loaded',
  });
  // The fallback `{}` lets this line pass before there is any answer. `decisions` is then
  // undefined, which the next check turns into loading or error.
  const { decisions, total = 0 } = useLastAnswer(data) ?? {};

  if (!decisions) {
    return error ? (
      <ErrorState message={error} onRetry={reload} />
    ) : (
      <LoadingState label="Loading decisions..." />
    );
  }
  // Only a profile that truly has no decisions gets this page, which has no search field. A search
  // without a match also has a total of 0, and leaving here would take the field away from the
  // user. After such a search is cleared, `isLoading` holds this back until the full list has
  // answered.
  if (total === 0 && !text && !query && !isLoading) {
    return (
      <EmptyState
        icon={<Scale />}
        title="No decisions logged yet."
        hint="What you decide with other AI programs will stand here, with its reason. Agents log decisions using the MCP decision tools."
      />
    );
  }
  // Once there are decisions, an error goes to the reader instead of replacing the whole tab, so
  // the search field stays in reach.
  return (
    <RecordReader
      name="agent-decisions"
      label="Decisions"
      above={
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
          <Pager label="decisions" page={page} pageCount={Math.ceil(total / PAGE_SIZE)} onChange={setPage} />
        </div>
      }
      empty={query && <EmptyState title={`No decision matches “${query}”`} />}
      items={decisions}
      itemKey={({ pageId }) => pageId}
      row={(decision) => ({
        title: toPreview(decision.topic),
        detail: joinFacts(decision.project, decision.choice && toPreview(firstLine(decision.choice))),
        meta: <RelativeTime time={decision.timestamp} format={formatRelative} />,
        actions: actionsOf(decision, profileId),
      })}
      error={error}
      onRetry={reload}
    >
      {(decision) => <Decision key={decision.pageId} decision={decision} profileId={profileId} />}
    </RecordReader>
  );
}

/**
 * Keyed by `pageId` where it is used, so choosing another decision mounts a new one, and an editor
 * opened in one passage does not stay open over the text of another.
 */
function Decision({ decision, profileId }: { decision: DecisionSummary; profileId: string }) {
  const { topic, choice, rationale, project, source, timestamp, pageId } = decision;
  // Sends only the passage that was edited: saving the choice leaves `rationale` out of the
  // request.
  const change = async (texts: { choice?: string; rationale?: string }) => {
    await sendJson('PUT', `/api/decisions/${encodeURIComponent(pageId)}`, { ...texts, profileId });
    // The common start of both paths from `pathOf`, so the shown answer is renewed whether it is a
    // page or a search result.
    await reloadAnswers('/api/decisions/');
  };
  // A source of `user`, or none, adds no remark on who logged it. An empty choice or rationale is
  // left out along with its heading and its edit button.
  return (
    <RecordArticle
      title={toPreview(topic)}
      facts={joinFacts(
        project,
        source && source !== 'user' && 'Logged by an AI agent',
        timestamp && formatMoment(timestamp),
      )}
      actions={actionsOf(decision, profileId)}
    >
      {choice && (
        <div className="border-sun border-l-2 pl-4">
          <h3 className="mb-1 font-medium text-ink-soft text-sm">Choice</h3>
          <EditablePassage
            name={`decision/${pageId}/choice`}
            label="Choice"
            text={choice}
            className="text-lg"
            onSave={(choice) => change({ choice })}
          />
        </div>
      )}
      {rationale && (
        <>
          <h3 className="mt-5 mb-1 font-medium text-ink-soft text-sm">Rationale</h3>
          <EditablePassage
            name={`decision/${pageId}/rationale`}
            label="Rationale"
            text={rationale}
            className="text-ink-soft"
            onSave={(rationale) => change({ rationale })}
          />
        </>
      )}
    </RecordArticle>
  );
}

/**
 * Used by the row and by the open article, so both offer the same actions. The title passed on is
 * the raw topic, not its preview.
 */
function actionsOf({ pageId, topic }: DecisionSummary, profileId: string) {
  return listPageActions({ pageId, profileId, title: topic }, true);
}

/**
 * A query takes precedence, and its path carries neither limit nor offset. Without one, `page`
 * counts from 1 and the offset from 0: page 3 gives `limit=50&offset=100`.
 */
function pathOf(profileId: string, query: string, page: number): string {
  const profile = `whole=true&profileId=${encodeURIComponent(profileId)}`;
  return query
    ? `/api/decisions/search?q=${encodeURIComponent(query)}&${profile}`
    : `/api/decisions/list?limit=${PAGE_SIZE}&offset=${(page - 1) * PAGE_SIZE}&${profile}`;
}

/**
 * Leading blank lines are dropped first, or the row would show an empty detail: "\n\nUse
 * tabs\nThey are shorter" gives "Use tabs". `split` yields at least one piece even for an empty
 * text, which is why the `!` holds.
 */
function firstLine(text: string): string {
  return text.trimStart().split('\n', 1)[0]!;
}

import { Choice } from '#lib/ui/choice.js';
import { SearchField } from '#lib/ui/search-field.js';
import { ErrorState, LoadingState } from '#lib/ui/states.js';
import { sourceDisplayName } from '#lib/words/source-names.js';
import type { MemoryRecord } from '#shared/memory/memory-search.js';
import type { PastConversations } from '#shared/memory/past-conversations.js';
import { CONVERSATION_LIST, ConversationList } from './conversations/conversation-list.js';
import type { OpenConversation } from './conversations/open-conversation.js';
import { FilePanel } from './files/file-panel.js';
import { RESULT_LIST } from './search/result-keys.js';
import { SearchResults } from './search/search-results.js';
import type { ExplorerSearch } from './search/use-explorer-search.js';
import type { ExplorerSource } from './sources/memory-source.js';
import { SourceTree } from './sources/source-tree.js';
import type { useSourceBrowser } from './use-source-browser.js';

/** In place of the conversations of a family: everything, by the sources that it comes from. */
export const SOURCES = 'sources';

type ExplorerListProps = {
  /** Null until they are loaded. */
  sources: readonly ExplorerSource[] | null;
  error: string | null;
  onRetry: () => void;
  /** How many conversations each family of sources has. */
  counts: PastConversations['sources'];
  search: ExplorerSearch;
  browser: ReturnType<typeof useSourceBrowser>;
  /** A family of sources, `SOURCES`, or empty for all conversations. */
  part: string;
  onPart: (part: string) => void;
  conversation: OpenConversation | null;
  onOpen: (conversation: OpenConversation) => void;
  selected: MemoryRecord | null;
  onSelect: (record: MemoryRecord) => void;
  /** A file takes the place of what is shown. */
  onView: () => void;
};

/** What was found, or else what there is: conversations by their days, and everything by its sources. */
export function ExplorerList(props: ExplorerListProps) {
  const { search, counts, part, onPart, selected, onSelect } = props;
  const families = Object.entries(counts).sort(([, one], [, other]) => other - one);
  return (
    <div className="flex min-h-0 flex-1 flex-col">
      <div className="flex flex-col gap-3 border-line border-b p-3">
        <SearchField
          label="Search your memories"
          placeholder="Search all you have said, read and noted"
          value={search.query}
          onChange={search.setQuery}
          onSearch={search.runExplorerSearch}
          resultsId={search.searched === null ? CONVERSATION_LIST : RESULT_LIST}
          autoFocus
        />
        {search.searched === null && (
          <>
            <Choice
              label="Show"
              isLabelHidden
              value={part === SOURCES ? SOURCES : ''}
              onChange={onPart}
              options={[
                { value: '', label: 'Conversations', title: 'What you have talked about, by day' },
                { value: SOURCES, label: 'Sources', title: 'All that is remembered, by where it comes from' },
              ]}
            />
            {part !== SOURCES && families.length > 1 && (
              <Choice
                label="With whom"
                isLabelHidden
                value={part}
                onChange={onPart}
                options={[
                  { value: '', label: 'All' },
                  ...families.map(([value, count]) => ({ value, label: sourceDisplayName(value), count })),
                ]}
              />
            )}
          </>
        )}
      </div>
      {search.searched !== null ? (
        <SearchResults {...{ search, selected, onSelect }} />
      ) : part === SOURCES ? (
        <Sources {...props} />
      ) : (
        <ConversationList source={part} open={props.conversation} onOpen={props.onOpen} />
      )}
    </div>
  );
}

function Sources({ sources, error, onRetry, browser, onView }: ExplorerListProps) {
  const { selectedRay, shownFile } = browser;
  if (selectedRay) {
    return (
      <FilePanel
        ray={selectedRay}
        shownFile={shownFile?.file.name ?? null}
        onView={(file) => {
          onView();
          browser.showFile(selectedRay, file);
        }}
        onClose={browser.closeRay}
      />
    );
  }
  if (!sources) {
    return error ? (
      <ErrorState title="Your memories could not be listed" message={error} onRetry={onRetry} />
    ) : (
      <LoadingState />
    );
  }
  return (
    <SourceTree
      sources={sources}
      expandedSources={browser.expandedSources}
      onToggle={browser.toggleSource}
      onSelectRay={browser.toggleRay}
    />
  );
}

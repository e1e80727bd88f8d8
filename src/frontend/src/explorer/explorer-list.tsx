import { useEffect, useState } from 'react';
import type { MemoryRecord } from '../../../shared/memory-search.js';
import { Button } from '../lib/ui/button.js';
import { Checkbox } from '../lib/ui/checkbox.js';
import { SearchField } from '../lib/ui/search-field.js';
import { ErrorState, LoadingState } from '../lib/ui/states.js';
import { FilePanel } from './files/file-panel.js';
import { SearchResults } from './search/search-results.js';
import type { ExplorerSearch } from './search/use-explorer-search.js';
import { WordsOnlyNotice } from './search/words-only-notice.js';
import type { ExplorerSource } from './sources/memory-source.js';
import { SourceTree } from './sources/source-tree.js';
import type { useSourceBrowser } from './use-source-browser.js';

type ExplorerListProps = {
  /** Null until they are loaded. */
  sources: readonly ExplorerSource[] | null;
  error: string | null;
  onRetry: () => void;
  search: ExplorerSearch;
  browser: ReturnType<typeof useSourceBrowser>;
  selected: MemoryRecord | null;
  onSelect: (record: MemoryRecord) => void;
  /** A file takes the place of the memory that is shown. */
  onView: () => void;
};

/** What was found, or else the folders of the map and the files in them. */
export function ExplorerList(props: ExplorerListProps) {
  const { sources, error, onRetry, search, browser, selected, onSelect, onView } = props;
  const [page, setPage] = useState(1);
  // biome-ignore lint/correctness/useExhaustiveDependencies: other results begin at their first page
  useEffect(() => setPage(1), [search.results]);

  const { selectedRay, shownFile } = browser;
  return (
    <div className="flex min-h-0 flex-1 flex-col">
      <div className="flex flex-col gap-2 border-line border-b p-3">
        <div className="flex gap-2">
          <SearchField
            label="Search your memories"
            value={search.query}
            onChange={search.setQuery}
            onSearch={search.runExplorerSearch}
            autoFocus
            className="flex-1"
          />
          <Button
            look="primary"
            className="h-9!"
            disabled={!search.query.trim()}
            onClick={() => search.runExplorerSearch(search.query)}
          >
            Search
          </Button>
        </div>
        {search.searched !== null && (
          <Checkbox label="Also show what memos sum up" isChecked={search.isRaw} onChange={search.setIsRaw} />
        )}
        {search.isByWords && <WordsOnlyNotice />}
      </div>
      {search.searched !== null ? (
        <SearchResults {...{ search, page, selected, onSelect }} onPage={setPage} />
      ) : selectedRay ? (
        <FilePanel
          ray={selectedRay}
          shownFile={shownFile?.file.name ?? null}
          onView={(file) => {
            onView();
            browser.showFile(selectedRay, file);
          }}
          onClose={browser.closeRay}
        />
      ) : sources ? (
        <SourceTree
          sources={sources}
          expandedSources={browser.expandedSources}
          onToggle={browser.toggleSource}
          onSelectRay={browser.toggleRay}
        />
      ) : error ? (
        <ErrorState title="Your memories could not be listed" message={error} onRetry={onRetry} />
      ) : (
        <LoadingState />
      )}
    </div>
  );
}

import { useEffect, useMemo, useRef, useState } from 'react';
import type { MemoryRecord } from '../../../shared/memory-search.js';
import type { MemorySources } from '../../../shared/memory-sources.js';
import { openView } from '../lib/navigation.js';
import { Screen } from '../lib/ui/screen.js';
import { Split } from '../lib/ui/split.js';
import { useIsNarrow } from '../lib/ui/use-is-narrow.js';
import { useAnswer } from '../lib/use-answer.js';
import { ExplorerList } from './explorer-list.js';
import { FileReader } from './reader/file-reader.js';
import { RecordReader } from './reader/record-reader.js';
import { ExplorerMap } from './scene/explorer-map.js';
import { useExplorerSearch } from './search/use-explorer-search.js';
import { loadFiles } from './sources/load-files.js';
import type { ExplorerSource } from './sources/memory-source.js';
import { screenOf } from './sources/source-screens.js';
import { useBeacon } from './use-beacon.js';
import { useSourceBrowser } from './use-source-browser.js';

/** A text is read more easily than beside a sky, unless there is much room. */
const ROOM_FOR_MAP_AND_READER = 1000;
const NO_SOURCES: ExplorerSource[] = [];

/** The whole memory store: a map of its folders, a search through all of it, and what was found to read. */
export function ContextExplorer() {
  const { data, error, reload } = useAnswer<MemorySources>('/api/memory-sources');
  // The others have nothing to open.
  const sources = useMemo(
    () => data?.sources.filter((source) => source.subfolders.length > 0 || screenOf(source)) ?? NO_SOURCES,
    [data],
  );
  const search = useExplorerSearch();
  const browser = useSourceBrowser();
  const [record, setRecord] = useState<MemoryRecord | null>(null);
  const beacon = useBeacon({ record, sources, onLocated: browser.expand });
  useEscape(search.searched !== null, search.leave);

  const frame = useRef<HTMLDivElement>(null);
  const isNarrow = useIsNarrow(frame, ROOM_FOR_MAP_AND_READER);
  const { shownFile } = browser;
  const isReading = Boolean(record ?? shownFile);

  return (
    <Screen
      title="Context Explorer"
      description="All that Kestrelbay remembers, by where it comes from."
      backLabel="Back to Home"
      isFilled
    >
      <Split
        // What was found is read here, and the map only shows where it lies.
        name={search.searched === null ? 'explorer-list' : 'explorer-results'}
        label="Sources and results"
        startWidth={search.searched === null ? 360 : 600}
        minWidth={280}
        side={
          <ExplorerList
            sources={data && sources}
            error={error}
            onRetry={reload}
            search={search}
            browser={browser}
            selected={record}
            onSelect={(next) => {
              browser.closeFile();
              setRecord(next);
            }}
            onView={() => setRecord(null)}
          />
        }
        main={
          <div ref={frame} className="min-h-0 flex-1">
            <Split
              name="explorer-reader"
              label="Text"
              isAtEnd
              startWidth={440}
              minWidth={320}
              maxWidth={900}
              only={isReading ? (isNarrow ? 'side' : undefined) : 'main'}
              side={
                record ? (
                  <RecordReader
                    record={record}
                    query={search.searched ?? ''}
                    onClose={() => setRecord(null)}
                    onDeleted={() => {
                      setRecord(null);
                      search.repeat();
                    }}
                  />
                ) : (
                  shownFile && (
                    <FileReader key={shownFile.file.path} {...shownFile} onClose={browser.closeFile} />
                  )
                )
              }
              main={
                <ExplorerMap
                  sources={sources}
                  expandedSources={browser.expandedSources}
                  beacon={beacon}
                  countFiles={async (ray) => (await loadFiles(ray)).length}
                  onSourceClick={(name) => {
                    const screen = screenOf(sources.find((source) => source.name === name)!);
                    if (screen) openView(screen);
                    else browser.toggleSource(name);
                  }}
                  onRayClick={(ray) => {
                    search.leave();
                    browser.toggleRay(ray);
                  }}
                  onFileClick={(ray, index) => {
                    search.leave();
                    setRecord(null);
                    void browser.showFileAt(ray, index);
                  }}
                />
              }
            />
          </div>
        }
      />
    </Screen>
  );
}

/** The key leaves the search wherever it is pressed. In a field it belongs to the field. */
function useEscape(isActive: boolean, onEscape: () => void): void {
  const latest = useRef(onEscape);
  useEffect(() => {
    latest.current = onEscape;
  });
  useEffect(() => {
    if (!isActive) return;
    const listen = (event: KeyboardEvent) => {
      const isInField = document.activeElement?.matches('input, textarea');
      if (event.key === 'Escape' && !event.defaultPrevented && !isInField) latest.current();
    };
    window.addEventListener('keydown', listen);
    return () => window.removeEventListener('keydown', listen);
  }, [isActive]);
}

import { ArrowLeft } from 'lucide-react';
import { useEffect, useMemo, useRef, useState } from 'react';
import { ASKED_AHEAD_MS, useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Screen } from '#lib/ui/screen.js';
import { Split } from '#lib/ui/split.js';
import { useIsNarrow } from '#lib/ui/use-is-narrow.js';
import { useLatest } from '#lib/ui/use-latest.js';
import { openView } from '#lib/window/navigation.js';
import type { MemoryRecord } from '#shared/memory/memory-search.js';
import type { MemorySources } from '#shared/memory/memory-sources.js';
import type { PastConversations } from '#shared/memory/past-conversations.js';
import { ConversationReader } from './conversations/conversation-reader.js';
import { conversationsPath } from './conversations/conversations-path.js';
import { conversationOf, type OpenConversation } from './conversations/open-conversation.js';
import { FoundDocument } from './documents/found-document.js';
import { ExplorerList, SOURCES } from './explorer-list.js';
import { FileReader } from './reader/file-reader.js';
import { RecordReader } from './reader/record-reader.js';
import { ExplorerMap } from './scene/explorer-map.js';
import { SOURCES_PATH } from './scene/load-map.js';
import { useExplorerSearch } from './search/use-explorer-search.js';
import { useListedResults } from './search/use-listed-results.js';
import { loadFiles } from './sources/load-files.js';
import type { ExplorerSource } from './sources/memory-source.js';
import { screenOf } from './sources/source-screens.js';
import { useBeacon } from './use-beacon.js';
import { useSourceBrowser } from './use-source-browser.js';

/** A text is read more easily than beside a sky, unless there is much room. */
const ROOM_FOR_MAP_AND_READER = 1200;
/** In a narrower window, what is open takes the place of the list. */
const ROOM_FOR_LIST_AND_MORE = 720;
const DESCRIPTION = 'Find what you have talked about, read and noted, with whatever model it was.';
const NO_SOURCES: ExplorerSource[] = [];
const NO_TOPICS: PastConversations['topics'] = [];

/** Everything that is remembered: what was talked about, a search through all of it, and a map of where it lies. */
export function ContextExplorer() {
  const { data, error, reload } = useAnswer<MemorySources>(SOURCES_PATH, { freshForMs: ASKED_AHEAD_MS });
  // The others have nothing to open.
  const sources = useMemo(
    () => data?.sources.filter((source) => source.subfolders.length > 0 || screenOf(source)) ?? NO_SOURCES,
    [data],
  );
  const { data: talks, error: talksError } = useAnswer<PastConversations>(conversationsPath(), {
    freshForMs: ASKED_AHEAD_MS,
  });
  const isMapKnown = Boolean((data || error) && (talks || talksError));
  const search = useExplorerSearch();
  const browser = useSourceBrowser();
  const [part, setPart] = useState('');
  const [picked, setPicked] = useState<MemoryRecord | null>(null);
  const [chosen, setChosen] = useState<OpenConversation | null>(null);
  const beacon = useBeacon({ record: picked, sources, onLocated: browser.expand });

  const frame = useRef<HTMLDivElement>(null);
  const isNarrow = useIsNarrow(frame, ROOM_FOR_MAP_AND_READER);
  const whole = useRef<HTMLDivElement>(null);
  const isTight = useIsNarrow(whole, ROOM_FOR_LIST_AND_MORE);
  const { shownFile } = browser;
  /** The search whose first result was closed. */
  const [closedSearch, setClosedSearch] = useState<string | null>(null);
  const [best = null] = useListedResults(search).sorted;
  const isBestShown = search.searched !== null && search.searched !== closedSearch && !isTight;
  const record = picked ?? (isBestShown && !chosen && !shownFile ? best : null);
  const conversation = useMemo(() => (record ? conversationOf(record) : chosen), [record, chosen]);
  const isReading = Boolean(record ?? conversation ?? shownFile);

  const clear = () => {
    setPicked(null);
    setChosen(null);
    browser.closeFile();
  };
  const close = () => {
    clear();
    setClosedSearch(search.searched);
    // The map has shown where it lies, and goes back to the whole.
    if (picked) browser.collapseAll();
  };
  const openConversation = (next: OpenConversation) => {
    clear();
    setChosen(next);
  };
  /** Leads the map back from whatever it has flown to. */
  const showWholeMap = () => {
    browser.collapseAll();
    if (part !== SOURCES) setPart('');
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: what was open before a search gives way to what that finds
  useEffect(() => {
    if (search.searched !== null) clear();
  }, [search.searched]);
  const leaveSearch = () => {
    search.leave();
    // What was found had the focus, and is gone.
    whole.current?.querySelector<HTMLElement>('input[data-results]')?.focus();
  };
  useEscape(search.searched !== null ? leaveSearch : isReading ? close : showWholeMap);
  const showSources = () => {
    search.leave();
    setPart(SOURCES);
  };

  return (
    <Screen title="Context Explorer" description={DESCRIPTION} isFilled>
      <div ref={whole} className="h-full">
        <Split
          name="explorer-finds"
          label="Conversations and results"
          only={isTight ? (isReading ? 'main' : 'side') : undefined}
          startWidth={440}
          minWidth={300}
          side={
            <ExplorerList
              sources={data && sources}
              error={error}
              onRetry={reload}
              counts={talks?.sources ?? {}}
              search={search}
              browser={browser}
              part={part}
              onPart={(next) => {
                setPart(next);
                if (next !== SOURCES) browser.collapseAll();
              }}
              conversation={conversation}
              onOpen={openConversation}
              selected={record}
              onSelect={(next) => {
                close();
                setPicked(next);
              }}
              onView={clear}
            />
          }
          main={
            <>
              {isTight && isReading && (
                <div className="border-line border-b px-2 py-1.5">
                  <Button look="quiet" size="small" onClick={close}>
                    <ArrowLeft /> {search.searched === null ? 'All conversations' : 'All results'}
                  </Button>
                </div>
              )}
              <div ref={frame} className="min-h-0 flex-1">
                <Split
                  name="explorer-reader"
                  label="Text"
                  isAtEnd
                  startWidth={640}
                  minWidth={320}
                  maxWidth={900}
                  only={isReading ? (isNarrow ? 'side' : undefined) : 'main'}
                  side={
                    conversation ? (
                      <ConversationReader
                        conversation={conversation}
                        query={record ? (search.searched ?? '') : ''}
                        onClose={close}
                        onChanged={search.repeat}
                      />
                    ) : record?.type === 'ingested_document' ? (
                      <FoundDocument
                        record={record}
                        query={search.searched ?? ''}
                        onTheme={search.setQuery}
                        onClose={close}
                      />
                    ) : record ? (
                      <RecordReader
                        record={record}
                        query={search.searched ?? ''}
                        onClose={close}
                        onDeleted={() => {
                          close();
                          search.repeat();
                        }}
                      />
                    ) : (
                      shownFile && <FileReader key={shownFile.file.path} {...shownFile} onClose={close} />
                    )
                  }
                  main={
                    <ExplorerMap
                      sources={isMapKnown ? sources : null}
                      topics={talks?.topics ?? NO_TOPICS}
                      expandedSources={browser.expandedSources}
                      beacon={beacon}
                      countFiles={async (ray) => (await loadFiles(ray)).length}
                      onSourceClick={(name) => {
                        const screen = screenOf(sources.find((source) => source.name === name)!);
                        if (screen) return openView(screen);
                        browser.toggleSource(name);
                        const family = name.toLowerCase();
                        if (!talks?.sources[family]) return showSources();
                        search.leave();
                        setPart(browser.expandedSources.has(name) ? '' : family);
                      }}
                      onTopicClick={({ id, endedAt }) => openConversation({ id, at: endedAt })}
                      onRayClick={(ray) => {
                        showSources();
                        browser.toggleRay(ray);
                      }}
                      onSkyClick={showWholeMap}
                      onFileClick={(ray, index) => {
                        showSources();
                        close();
                        void browser.showFileAt(ray, index);
                      }}
                    />
                  }
                />
              </div>
            </>
          }
        />
      </div>
    </Screen>
  );
}

/** The key is heard wherever it is pressed. In a field it belongs to the field. */
function useEscape(onEscape: () => void): void {
  const latest = useLatest(onEscape);
  useEffect(() => {
    const listen = (event: KeyboardEvent) => {
      const isInField = document.activeElement?.matches('input, textarea');
      if (event.key === 'Escape' && !event.defaultPrevented && !isInField) latest.current();
    };
    window.addEventListener('keydown', listen);
    return () => window.removeEventListener('keydown', listen);
  }, []);
}

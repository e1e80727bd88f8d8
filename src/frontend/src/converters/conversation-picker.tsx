import { Check, MessagesSquare, Waypoints } from 'lucide-react';
import { type ReactNode, useMemo, useState } from 'react';
import type { ConverterConversation, ConverterProvider } from '../../../shared/converter.js';
import { FileReader } from '../explorer/reader/file-reader.js';
import { formatDay } from '../lib/format-times.js';
import { folderDisplayName } from '../lib/source-names.js';
import { Badge } from '../lib/ui/badge.js';
import { Button } from '../lib/ui/button.js';
import { Choice } from '../lib/ui/choice.js';
import { FilterBar } from '../lib/ui/filter-bar.js';
import { ItemList } from '../lib/ui/list/item-list.js';
import { ListDetail } from '../lib/ui/list/list-detail.js';
import { SelectionBar } from '../lib/ui/list/selection-bar.js';
import { useSelection } from '../lib/ui/list/use-selection.js';
import { SearchField } from '../lib/ui/search-field.js';
import { Select } from '../lib/ui/select.js';
import { EmptyState } from '../lib/ui/states.js';
import { conversions, convertConversations, openProjectOf } from './conversions.js';

type ConversationPickerProps = {
  provider: ConverterProvider;
  /** Why the list could not be brought up to date. */
  error: string | null;
  onRetry: () => void;
  /** Stand before the search. */
  filters: ReactNode;
};

const SHOWN = [
  { value: 'all', label: 'All' },
  { value: 'new', label: 'Without a project' },
] as const;

const ORDERS = [
  { value: 'newest', label: 'Newest first' },
  { value: 'longest', label: 'Longest first' },
];

/** The conversations of one service. A click shows one, which can then become a project; ticks take many at once. */
export function ConversationPicker({ provider, error, onRetry, filters }: ConversationPickerProps) {
  const { name: source, conversations } = provider;
  const isConverting = conversions.useWork()?.isRunning;
  const [text, setText] = useState('');
  const [shown, setShown] = useState<(typeof SHOWN)[number]['value']>('all');

  const [order, setOrder] = useState('newest');
  const [openName, setOpenName] = useState<string | null>(null);

  const found = useMemo(() => {
    const wanted = text.trim().toLowerCase();
    const matching = conversations.filter(
      ({ title, isConverted }) => (shown === 'all' || !isConverted) && title.toLowerCase().includes(wanted),
    );
    // They come with the longest first.
    return order === 'longest' ? matching : matching.sort((a, b) => lastTime(b) - lastTime(a));
  }, [conversations, text, shown, order]);
  const keys = useMemo(() => found.map(({ filename }) => filename), [found]);
  const selection = useSelection(keys);

  const open = found.find(({ filename }) => filename === openName) ?? found[0];
  const convertSelected = () => {
    void convertConversations(
      source,
      found.filter(({ filename }) => selection.has(filename)),
    );
    selection.clear();
  };

  return (
    <>
      <div className="border-line border-b px-10 py-3">
        <FilterBar label="Filter conversations">
          {filters}
          <SearchField
            label="Search titles"
            value={text}
            onChange={setText}
            resultsId="conversations"
            autoFocus
            isSmall
            className="w-64"
          />
          <Choice label="Show" isLabelHidden options={SHOWN} value={shown} onChange={setShown} />
          <Select label="Order" isLabelHidden isSmall options={ORDERS} value={order} onChange={setOrder} />
        </FilterBar>
      </div>
      <div className="min-h-0 flex-1">
        <ListDetail
          name="converters"
          label="Conversations"
          startWidth={440}
          openKey={open?.filename ?? null}
          isUnasked={openName === null}
          onClose={() => setOpenName(null)}
          list={
            // The boxes stand below the title.
            <div className="flex min-h-0 flex-1 flex-col pl-7">
              <SelectionBar selection={selection}>
                <Button size="small" look="primary" disabled={isConverting} onClick={convertSelected}>
                  <Waypoints />
                  {selection.keys.length === 1 ? 'Make a project' : `Make ${selection.keys.length} projects`}
                </Button>
              </SelectionBar>
              <ItemList
                id="conversations"
                name={`converters-${source}`}
                label={`Conversations from ${folderDisplayName(source)}`}
                query={`${text} ${shown} ${order}`}
                items={found}
                itemKey={({ filename }) => filename}
                selection={selection}
                openKey={open?.filename}
                onOpen={({ filename }) => setOpenName(filename)}
                error={error}
                onRetry={onRetry}
                empty={
                  <EmptyState
                    title={text ? 'No title has these words' : 'Every conversation has its project'}
                    hint={text ? undefined : 'Choose “All” to open them.'}
                  />
                }
                row={(conversation) => ({
                  title: conversation.title,
                  detail: describe(conversation),
                  icon: <MessagesSquare />,
                  badge: conversation.isConverted && (
                    <Badge tone="good">
                      <Check aria-hidden className="size-3" /> Project
                    </Badge>
                  ),
                  meta: formatDay(conversation.lastTimestamp),
                })}
              />
            </div>
          }
          detail={
            open && (
              <FileReader
                key={open.filename}
                ray={{ source, subfolder: 'imported' }}
                file={{ name: open.filename, title: open.title }}
                actions={<ProjectButton source={source} conversation={open} />}
              />
            )
          }
        />
      </div>
    </>
  );
}

function ProjectButton({ source, conversation }: { source: string; conversation: ConverterConversation }) {
  const isConverting = conversions.useWork()?.isRunning;
  if (conversation.isConverted) {
    return (
      <Button size="small" onClick={() => void openProjectOf(source, conversation.filename)}>
        Open its project
      </Button>
    );
  }
  return (
    <Button
      size="small"
      look="primary"
      disabled={isConverting}
      onClick={() => void convertConversations(source, [conversation])}
    >
      <Waypoints /> Make a project
    </Button>
  );
}

function describe({ messageCount, imageCount }: ConverterConversation): string {
  const messages = messageCount === 1 ? '1 message' : `${messageCount.toLocaleString()} messages`;
  if (imageCount === 0) return messages;
  return `${messages}, ${imageCount === 1 ? '1 with a picture' : `${imageCount.toLocaleString()} with pictures`}`;
}

function lastTime({ lastTimestamp }: ConverterConversation): number {
  return Date.parse(lastTimestamp ?? '') || 0;
}

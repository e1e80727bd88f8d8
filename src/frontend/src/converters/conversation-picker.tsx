/*
 * Narrows the imported chats by source, state and search text, shows them as a list beside a
 * reader, and turns one or many of them into projects. The filter state shapes `chats` into
 * `found`; the tick keys, the open chat and the bulk button all work from `found`, so a chat that
 * is filtered out is neither shown nor converted. Conversion itself runs in the shared
 * `conversions` work list, whose running state disables the buttons that would start another one.
 * The small functions at the end give each chat its key, its time and its line of details.
 */
import { ArrowRight, Check, MessagesSquare, Plus, Trash2 } from 'lucide-react';
import { useMemo, useState } from 'react';
import { Badge } from '#lib/ui/badge.js';
import { Button, IconButton } from '#lib/ui/button.js';
import { Choice } from '#lib/ui/choice.js';
import { FilterBar } from '#lib/ui/filter-bar.js';
import { ItemList } from '#lib/ui/list/item-list.js';
import { ListDetail } from '#lib/ui/list/list-detail.js';
import { SelectionBar } from '#lib/ui/list/selection-bar.js';
import { useSelection } from '#lib/ui/list/use-selection.js';
import { SearchField } from '#lib/ui/search-field.js';
import { Select } from '#lib/ui/select.js';
import { EmptyState, LoadingState } from '#lib/ui/states.js';
import { useNavigation } from '#lib/window/navigation.js';
import { countOf } from '#lib/words/count-of.js';
import { formatDay } from '#lib/words/format-times.js';
import { folderDisplayName } from '#lib/words/source-names.js';
import { nameConversation } from '#shared/memory/conversation-title.js';
import { FileReader } from '../explorer/reader/file-reader.js';
import { conversions, convertConversations, type ImportedChat, openProjectOf } from './conversions.js';
import { deleteChat } from './delete-chat.js';
import { useChatSearch } from './find-chats.js';

/** So many are seen at a glance. */
const FEW = 10;

/**
 * Stands in `source` for no filter by service, so it shares its range of values with the names of
 * the services.
 */
const ALL = 'all';

/**
 * With `as const` the values stay literals, from which the type of the `shown` state is taken.
 */
const SHOWN = [
  { value: 'all', label: 'All' },
  { value: 'new', label: 'Not in your projects' },
] as const;

/**
 * The sort below tests for 'longest' alone; every other value gives newest first.
 */
const ORDERS = [
  { value: 'newest', label: 'Newest first' },
  { value: 'longest', label: 'Longest first' },
];

/** A click shows a conversation, with which the user can then go on; ticks take many at once. */
export function ConversationPicker({ chats }: { chats: ImportedChat[] }) {
  // Undefined as long as there is no work, which leaves the buttons enabled.
  const isConverting = conversions.useWork()?.isRunning;
  const [text, setText] = useState('');
  // Who has just imported from one service wants to see what has come.
  const [source, setSource] = useState(() => {
    // Read once, when the picker mounts, so that later navigation does not override what the user
    // has chosen. A section that is no chat's source falls back to ALL; otherwise the list would
    // start out empty.
    const wanted = useNavigation.getState().initialSection;
    return chats.find((chat) => chat.source === wanted)?.source ?? ALL;
  });
  const [shown, setShown] = useState<(typeof SHOWN)[number]['value']>('all');
  const [order, setOrder] = useState('newest');
  // Null means that the user has not picked a chat yet. The first one found is then shown, and
  // `isUnasked` tells the layout so.
  const [openKey, setOpenKey] = useState<string | null>(null);
  // Titles match at once, while hits in the messages come from the server later. `listMessages`
  // gives the ids with which the project opens at the found place.
  const { isFound, listMessages, isSearching } = useChatSearch(text);
  // Taken from all chats and not from `found`, so that choosing one service does not make the
  // others vanish from the filter.
  const sources = [...new Set(chats.map((chat) => chat.source))];

  // `isFound` changes its identity when the search text or the server's answer does, which is what
  // brings new hits into the list.
  const found = useMemo(() => {
    const matching = chats.filter(
      (chat) =>
        (source === ALL || source === chat.source) && (shown === 'all' || !isComplete(chat)) && isFound(chat),
    );
    // `filter` has made a new array, so sorting in place leaves the `chats` prop as it was. Both
    // orders are descending: with 12 and 40 messages, b - a is 28, and the chat with 40 comes
    // first.
    return matching.sort((a, b) =>
      order === 'longest' ? b.messageCount - a.messageCount : lastTime(b) - lastTime(a),
    );
  }, [chats, isFound, source, shown, order]);
  // Kept between renders, so that `useSelection` gets the same array until the list itself
  // changes.
  const keys = useMemo(() => found.map(keyOf), [found]);
  const selection = useSelection(keys);

  // A picked chat that the filters hide gives way to the first one in the list, but its key is
  // kept, so it is open again once the filters let it through. With nothing found this is
  // undefined, and no reader is drawn.
  const open = found.find((chat) => keyOf(chat) === openKey) ?? found[0];
  // The ticked chats are gathered before the ticks are cleared, and go in the order of the list.
  // Clearing does not wait for the conversion, whose progress and failures are shown by
  // ConversionReport.
  const convertSelected = () => {
    void convertConversations(found.filter((chat) => selection.has(keyOf(chat))));
    selection.clear();
  };

  return (
    <>
      <div className="border-line border-b px-10 py-3">
        <FilterBar label="Filter conversations">
          {sources.length > 1 && (
            <Choice
              label="From"
              isLabelHidden
              options={[
                { value: ALL, label: 'All', count: chats.length },
                ...sources.map((value) => ({
                  value,
                  label: folderDisplayName(value),
                  count: chats.filter((chat) => chat.source === value).length,
                })),
              ]}
              value={source}
              onChange={setSource}
            />
          )}
          <SearchField
            label="Search your chats"
            value={text}
            onChange={setText}
            resultsId="conversations"
            autoFocus
            isSmall
            className="min-w-40 max-w-64 flex-1"
          />
          {chats.length > FEW && (
            <>
              <Choice label="Show" isLabelHidden options={SHOWN} value={shown} onChange={setShown} />
              <Select
                label="Order"
                isLabelHidden
                isSmall
                options={ORDERS}
                value={order}
                onChange={setOrder}
              />
            </>
          )}
        </FilterBar>
      </div>
      <div className="min-h-0 flex-1">
        <ListDetail
          name="converters"
          label="Conversations"
          startWidth={440}
          openKey={open ? keyOf(open) : null}
          isUnasked={openKey === null}
          onClose={() => setOpenKey(null)}
          list={
            // The boxes stand below the title.
            <div className="flex min-h-0 flex-1 flex-col pl-7">
              <SelectionBar selection={selection}>
                <Button size="small" look="primary" disabled={isConverting} onClick={convertSelected}>
                  <Plus /> Add {selection.keys.length} to my projects
                </Button>
              </SelectionBar>
              <ItemList
                id="conversations"
                name="imported-chats"
                label="Imported chats"
                query={`${text} ${source} ${shown} ${order}`}
                items={found}
                itemKey={keyOf}
                selection={selection}
                openKey={open && keyOf(open)}
                onOpen={(chat) => setOpenKey(keyOf(chat))}
                empty={
                  isSearching ? (
                    <LoadingState label="Searching your chats…" />
                  ) : (
                    <EmptyState
                      title={text ? 'No chat has these words' : 'All of them are in your projects'}
                      hint={text ? undefined : 'Choose “All” to see them.'}
                    />
                  )
                }
                row={(conversation) => ({
                  title: nameConversation(conversation.title) || 'Without a name',
                  detail: describe(conversation),
                  icon: <MessagesSquare />,
                  badge: isComplete(conversation) && (
                    <Badge tone="good">
                      <Check aria-hidden className="size-3" />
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
                key={keyOf(open)}
                ray={{ source: open.source, subfolder: 'imported' }}
                file={{ name: open.filename, title: open.title }}
                actions={
                  <>
                    <ContinueButton chat={open} nodeIds={listMessages(open)} />
                    <IconButton label="Delete for good…" size="small" onClick={() => void deleteChat(open)}>
                      <Trash2 />
                    </IconButton>
                  </>
                }
              />
            )
          }
        />
      </div>
    </>
  );
}

/** Goes on with the project that was made of it, or makes one; where something was found, from there. */
function ContinueButton({ chat, nodeIds }: { chat: ImportedChat; nodeIds: readonly string[] }) {
  const isConverting = conversions.useWork()?.isRunning;
  // A chat can be converted and still have later messages, so the two are looked at separately.
  const { isConverted, laterCount } = chat;
  const openingTitle = laterCount > 0 ? 'Opens its project, and adds what is new' : 'Opens its project';
  // Opening an existing project starts no work list, so it stays possible while other chats are
  // being added. A chat without a project needs `conversions.start`, which takes no second list
  // while one is running; hence the button is disabled for it alone.
  const open = () => (isConverted ? openProjectOf(chat, nodeIds) : convertConversations([chat], nodeIds));
  return (
    <Button
      size="small"
      look="primary"
      title={isConverted ? openingTitle : 'Makes a project of it, in which you can go on'}
      disabled={isConverting && !isConverted}
      onClick={() => void open()}
    >
      Continue here <ArrowRight />
    </Button>
  );
}

/**
 * Parts that do not apply are false and are dropped before joining. A converted Grok chat with 12
 * messages, no pictures and 2 later messages reads "Grok, 12 messages, in your projects, 2 new
 * messages".
 */
function describe({ source, messageCount, imageCount, isConverted, laterCount }: ImportedChat): string {
  return [
    folderDisplayName(source),
    countOf(messageCount, 'message'),
    imageCount > 0 && countOf(imageCount, 'with a picture', 'with pictures'),
    // Here it takes no room from the title.
    isConverted && 'in your projects',
    laterCount > 0 && countOf(laterCount, 'new message'),
  ]
    .filter(Boolean)
    .join(', ');
}

/** Whether all of it is among the projects. */
function isComplete({ isConverted, laterCount }: ImportedChat): boolean {
  // With 2 later messages a converted chat does not count as complete: it has no check mark and
  // stays under 'Not in your projects'.
  return isConverted && laterCount === 0;
}

/**
 * Two services can have files of the same name, so the source is part of the key. It must be
 * unique, since ticks, rows and the open reader are told apart by it.
 */
function keyOf({ source, filename }: ImportedChat): string {
  return `${source}/${filename}`;
}

function lastTime({ lastTimestamp }: ImportedChat): number {
  // A missing or unreadable time parses to NaN, with which the sort would have no consistent
  // order. Zero puts such chats last under 'Newest first'.
  return Date.parse(lastTimestamp ?? '') || 0;
}

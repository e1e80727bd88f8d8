/*
 * Joins the form that adds sources, the list of them and the picker for topics. A single call of
 * useTweetSources serves all three, so they work on the same list and busy flags. The topic button
 * is handed to AddSource as its child and only opens the picker; the topic is added when one is
 * picked there.
 */
import { Newspaper, TextQuote } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { RowList } from '#lib/ui/list/row-list.js';
import { EmptyState } from '#lib/ui/states.js';
import { TopicSeedPicker } from '../../topics/topic-seed-picker.js';
import { AddSource } from './add-source.js';
import { TweetSourceRow } from './tweet-source-row.js';
import { useTweetSources } from './use-tweet-sources.js';

export function TweetSources() {
  const actions = useTweetSources();
  const { sources, isAddingTopic, addTopicAsSource } = actions;
  const [isPicking, setIsPicking] = useState(false);
  // RowList gets one text for each row, in the order of the rows, so both must be made from the
  // same array.
  return (
    <div className="flex flex-col gap-6">
      <AddSource actions={actions}>
        <Button look="quiet" isBusy={isAddingTopic} onClick={() => setIsPicking(true)}>
          {!isAddingTopic && <Newspaper />} Pick a topic…
        </Button>
      </AddSource>
      {sources.length === 0 ? (
        <EmptyState
          icon={<TextQuote />}
          title="No sources yet."
          hint="Add texts, pages and topics that drafts may start from. Choose “A source of yours” under Profile & schedule to use them."
        />
      ) : (
        <RowList label="Sources" texts={sources.map(({ label, content }) => `${label} ${content}`)}>
          {sources.map((source) => (
            <TweetSourceRow key={source.id} source={source} actions={actions} />
          ))}
        </RowList>
      )}
      <TopicSeedPicker
        open={isPicking}
        onClose={() => setIsPicking(false)}
        onPick={async (topic) => {
          // The picker closes only if the topic was added. After a failure it stays open, and the
          // user can pick again.
          if (await addTopicAsSource(topic)) setIsPicking(false);
        }}
      />
    </div>
  );
}

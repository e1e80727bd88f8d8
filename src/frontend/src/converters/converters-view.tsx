/*
 * Fetches the imported conversations, which come grouped by service, flattens them into one list
 * in which each chat carries its source, and hands that to the picker. Without data it shows
 * loading or an error, and with an empty list an invitation to import. Converting and deleting
 * reload the answer under SOURCES_PATH, from which this list is drawn.
 */
import { Download, Inbox } from 'lucide-react';
import { useMemo } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Screen } from '#lib/ui/screen.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import { openView } from '#lib/window/navigation.js';
import type { ConverterSources } from '#shared/imports/converter.js';
import { ConversationPicker } from './conversation-picker.js';
import { ConversionReport } from './conversion-report.js';
import { SOURCES_PATH } from './later-messages.js';

/** Makes projects of imported conversations, to read them on the canvas and go on with them. */
export function ConvertersView() {
  // Renamed, because `error` below is the whole sentence for the user.
  const { data, error: reason, reload } = useAnswer<ConverterSources>(SOURCES_PATH);
  const error = reason && `Your conversations could not be listed. They are still in your memory. ${reason}`;
  // Undefined until the data is there, which is not the same as an empty list: only the latter
  // shows 'No imported chats yet'. The memo keeps the array the same between renders, on which the
  // picker's own memos depend.
  const chats = useMemo(
    () =>
      data?.providers
        // Tweets are no talk to go on with. They have a screen of their own.
        .filter(({ name }) => name !== 'Twitter')
        .flatMap(({ name, conversations }) => conversations.map((chat) => ({ ...chat, source: name }))),
    [data],
  );
  // When a reload fails while older data is still held, the list stays; the large error state
  // needs both an error and no data.
  return (
    <Screen
      title="Converters"
      answers={[{ data, error, reload }]}
      description="Your chats from ChatGPT, Claude and others. Read them, and go on with them here."
      actions={
        chats &&
        chats.length > 0 && (
          <Button title="Opens the Import screen" onClick={() => openView('ingestion')}>
            <Download /> Import more
          </Button>
        )
      }
      isFilled
    >
      <div className="flex h-full flex-col">
        <ConversionReport />
        {!data &&
          (error ? (
            <ErrorState message={error} onRetry={reload} />
          ) : (
            <LoadingState label="Looking through your conversations…" />
          ))}
        {chats?.length === 0 && (
          <EmptyState
            icon={<Inbox />}
            title="No imported chats yet"
            hint="Bring in what you have said to ChatGPT, Claude, Gemini or Grok, and go on with it here."
            action={
              <Button look="primary" onClick={() => openView('ingestion')}>
                Import chats
              </Button>
            }
          />
        )}
        {chats && chats.length > 0 && <ConversationPicker chats={chats} />}
      </div>
    </Screen>
  );
}

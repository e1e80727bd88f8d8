import { Inbox } from 'lucide-react';
import { useState } from 'react';
import type { ConverterSources } from '../../../shared/converter.js';
import { openView } from '../lib/navigation.js';
import { folderDisplayName } from '../lib/source-names.js';
import { Button } from '../lib/ui/button.js';
import { Choice } from '../lib/ui/choice.js';
import { Screen } from '../lib/ui/screen.js';
import { EmptyState, ErrorState, LoadingState } from '../lib/ui/states.js';
import { useAnswer } from '../lib/use-answer.js';
import { ConversationPicker } from './conversation-picker.js';
import { ConversionReport } from './conversion-report.js';
import { SOURCES_PATH } from './conversions.js';

/** Makes projects of imported conversations, to read them on the canvas and go on with them. */
export function ConvertersView() {
  const { data, error: reason, reload } = useAnswer<ConverterSources>(SOURCES_PATH);
  const error = reason && `Your conversations could not be listed. They are still in your memory. ${reason}`;
  const [chosenName, setChosenName] = useState<string | null>(null);
  const providers = data?.providers ?? [];
  const provider = providers.find(({ name }) => name === chosenName) ?? providers[0];
  return (
    <Screen
      title="Converters"
      description="Make a project of an imported conversation, to read it on the canvas and go on with it."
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
        {data && !provider && (
          <EmptyState
            icon={<Inbox />}
            title="No imported conversations yet"
            hint="Bring in what you have said to ChatGPT, Claude, Gemini or Grok, and it will be listed here."
            action={
              <Button look="primary" onClick={() => openView('ingestion')}>
                Import conversations
              </Button>
            }
          />
        )}
        {provider && (
          <ConversationPicker
            key={provider.name}
            provider={provider}
            error={error}
            onRetry={reload}
            filters={
              providers.length > 1 && (
                <Choice
                  label="From"
                  options={providers.map(({ name, totalConversations }) => ({
                    value: name,
                    label: folderDisplayName(name),
                    count: totalConversations,
                  }))}
                  value={provider.name}
                  onChange={setChosenName}
                />
              )
            }
          />
        )}
      </div>
    </Screen>
  );
}

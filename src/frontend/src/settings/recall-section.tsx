/*
 * Draws the switches and number fields for recalling past conversations. Every control shows a
 * value read from the settings prop and passes just its own field to change, which builds the
 * complete object and saves it at once. There is no draft and no save button, and the component
 * keeps no state of its own.
 */
import { Card } from '#lib/ui/card.js';
import { Folded } from '#lib/ui/folded.js';
import { NumberField } from '#lib/ui/number-field.js';
import { Switch } from '#lib/ui/switch.js';
import type { RecallSettings } from '#shared/application/settings.js';
import { saveSetting } from './save-setting.js';
import { DEFAULT_AUTO_RECALL, readRecall, type ShownSettings } from './settings-state.js';

export function RecallSection({ settings }: { settings: ShownSettings }) {
  // Worked out anew on each render, so a control shows a new value once the settings prop carries
  // it.
  const recall = readRecall(settings.crossConversationMemory);
  // Merges three layers, of which the later win: the stored object, the values shown here, then
  // the changed field. With maxItems at 5, change({ maxItems: 8 }) sends 8 and leaves the
  // threshold as shown. Without the first layer, stored fields that this card does not know would
  // be lost.
  const change = (changed: Partial<RecallSettings>) =>
    saveSetting(
      // The server keeps the whole object as it is sent, and more is stored in it than is shown here.
      { crossConversationMemory: { ...settings.crossConversationMemory, ...recall, ...changed } },
      { success: 'Memory & recall settings saved' },
    );

  // While the master switch is off, the finer controls are disabled but keep their values, since
  // switching off changes only enabled.
  return (
    <Card
      title="Memory & Recall"
      description="Automatically surfaces relevant snippets from your past conversations into new chats so the AI remembers across time and projects. Recall is relevance-gated — only genuinely related past memories are injected, or nothing at all. Changes save immediately."
    >
      <div className="flex flex-col gap-5">
        <Switch
          label="Enable cross-conversation recall."
          hint="Master switch. When off, new chats start fresh with no automatic memories pulled in from your history. Your keystones are told all the same."
          isOn={recall.enabled}
          onChange={(enabled) => change({ enabled })}
        />
        <Folded label="Fine-tuning">
          <Switch
            label="Smarter recall (HyDE)."
            hint={
              'Smarter recall for vague "do you remember…" questions; uses a small extra model call on those turns only.'
            }
            isOn={recall.hyde}
            disabled={!recall.enabled}
            onChange={(hyde) => change({ hyde })}
          />
          <div className="grid grid-cols-2 gap-4">
            <NumberField
              label="Relevance threshold"
              hint="Minimum match strength (0–1) for a past memory to be pulled in. Higher = stricter, fewer recalls."
              range={{ min: 0, max: 1, step: 0.05 }}
              value={recall.threshold}
              whenEmpty={DEFAULT_AUTO_RECALL.threshold}
              disabled={!recall.enabled}
              onCommit={(threshold) => change({ threshold })}
            />
            <NumberField
              label="Max recalled items"
              hint="How many past memories to inject per chat (1–10)."
              range={{ min: 1, max: 10, step: 1 }}
              value={recall.maxItems}
              whenEmpty={DEFAULT_AUTO_RECALL.maxItems}
              disabled={!recall.enabled}
              onCommit={(maxItems) => change({ maxItems })}
            />
          </div>
        </Folded>
      </div>
    </Card>
  );
}

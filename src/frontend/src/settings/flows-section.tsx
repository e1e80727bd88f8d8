/*
 * Keeps the typewriter preference of the Flows canvas in the window's storage, not in the settings
 * that the other sections save. A flip updates the switch, the stored text and, through a window
 * event, whoever listens.
 */
import { useState } from 'react';
import { Card } from '#lib/ui/card.js';
import { More } from '#lib/ui/more.js';
import { Switch } from '#lib/ui/switch.js';
import { readStored, STORAGE_KEYS, store } from '#lib/window/storage.js';
import { raise } from '#lib/window/window-events.js';
import { FAMILY_NAMES } from '#shared/models/catalog.js';

export function FlowsSection() {
  // Anything but the text 'false' counts as on, so the effect is on until someone turns it off.
  // Passed as a function, the read happens only for the initial state.
  const [isTyping, setIsTyping] = useState(() => readStored(STORAGE_KEYS.typewriterEffect) !== 'false');

  const change = (enabled: boolean) => {
    setIsTyping(enabled);
    store(STORAGE_KEYS.typewriterEffect, String(enabled));
    // Raised after storing, so that a listener that reads the storage finds the new value.
    raise('kestrelbay:typewriter-toggle', { enabled });
  };

  return (
    <Card
      title="Flows"
      description="Display preferences for the Flows canvas. These settings are stored locally on this machine and apply immediately — no save button needed."
    >
      <div className="flex flex-col gap-2">
        <Switch
          label="Typewriter effect for cloud LLM responses."
          hint="Answers appear letter by letter. Without it, they come in larger pieces."
          isOn={isTyping}
          onChange={change}
        />
        <More>
          When on, {FAMILY_NAMES.replaceAll(', ', ' / ')} / Lumora responses reveal progressively,
          character-by-character, matching how local model responses already stream. When off, responses
          appear instantly as each chunk arrives. Local-model streaming is unaffected either way.
        </More>
      </div>
    </Card>
  );
}

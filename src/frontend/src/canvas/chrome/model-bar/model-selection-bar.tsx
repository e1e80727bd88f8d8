/*
 * Shows the floating bar in which models are chosen, or a line of text when there is nothing to
 * choose from yet. It gathers the visibility, the provider availability, the model info from the
 * server and the local choice, then passes the last three to ModelSelects. That component saves
 * the changes, so this one only decides what to show.
 */
import { useAnswer } from '#lib/server/use-answer.js';
import { useProviderAvailability } from '#lib/settings/use-provider-availability.js';
import { Button } from '#lib/ui/button.js';
import { STORAGE_KEYS } from '#lib/window/storage.js';
import { raise } from '#lib/window/window-events.js';
import type { ModelInfo } from '#shared/models/model-info.js';
import { FloatingBar } from '../bars/floating-bar.js';
import { useBarVisibility } from '../bars/use-bar-visibility.js';
import { ModelSelects } from './model-selects.js';
import { useLocalChoice } from './use-local-choice.js';

/** Which model stands behind each kind of chat node. */
export function ModelSelectionBar() {
  const isVisible = useBarVisibility('kestrelbay:toggle-modelbar');
  const availability = useProviderAvailability();
  const { data, error, reload } = useAnswer<ModelInfo>('/api/model-info');
  // Also without a key and while the bar is hidden: nodes need a local model all the same.
  const localChoice = useLocalChoice();
  // Must stay below the hooks: React needs the same hooks in the same order on each render,
  // whether the bar is visible or not.
  if (!isVisible) return null;

  // The order of the cases matters. The hint about missing providers waits for
  // availability.loaded, so it does not flash up while that is still unknown, and it goes before
  // the data. Data goes before an error, so the selects win when both are present.
  return (
    <FloatingBar label="Models" storageKey={STORAGE_KEYS.modelBarPosition} side="top">
      {availability.loaded && !availability.anyConfigured ? (
        <p className="flex items-center gap-1 px-2 text-ink-soft text-xs">
          No provider models configured.
          <Button
            look="quiet"
            size="small"
            className="px-1! text-sun! underline"
            onClick={() => raise('kestrelbay:open-api-providers')}
          >
            Visit API Providers page
          </Button>
          to add API keys.
        </p>
      ) : data ? (
        <ModelSelects choices={data} hasKey={availability} localChoice={localChoice} />
      ) : error ? (
        <p className="flex items-center gap-1 px-2 text-ink-soft text-xs">
          The models could not be read.
          <Button look="quiet" size="small" onClick={() => void reload()}>
            Try again
          </Button>
        </p>
      ) : (
        <p className="px-2 text-ink-faint text-xs leading-7">Loading model options...</p>
      )}
    </FloatingBar>
  );
}

/*
 * Draws the two settings for finding seeds: how many, and whether brand names are left out. The
 * caller owns the settings and gets a full copy with one value replaced on each change.
 */
import { Checkbox } from '#lib/ui/checkbox.js';
import { Select } from '#lib/ui/select.js';
import type { SeedSettings } from './use-related-keywords.js';

/**
 * The select works with strings, so counts become text here and numbers again in onChange. The
 * starting count has to be among these to appear as selected.
 */
const COUNTS = [3, 5, 8, 12, 20].map((count) => ({ value: String(count), label: `${count} seeds` }));

type SeedSettingsFieldsProps = { settings: SeedSettings; onChange: (settings: SeedSettings) => void };

/** How a model finds the phrases from which the search begins. */
export function SeedSettingsFields({ settings, onChange }: SeedSettingsFieldsProps) {
  return (
    <div className="flex flex-wrap items-center gap-4">
      <Select
        label="Seed phrases"
        isLabelHidden
        isSmall
        className="w-28"
        value={String(settings.seedCount)}
        options={COUNTS}
        onChange={(count) => onChange({ ...settings, seedCount: Number(count) })}
      />
      <Checkbox
        label="Leave out brand names"
        isChecked={settings.filterBrandNames}
        onChange={(filterBrandNames) => onChange({ ...settings, filterBrandNames })}
      />
    </div>
  );
}

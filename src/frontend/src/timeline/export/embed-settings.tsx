/*
 * The fields for how an embedded timeline looks. Nothing is kept here: each field hands its change
 * to the caller as a complete new value, and shows it once the caller passes that value back in.
 */
import { Checkbox } from '#lib/ui/checkbox.js';
import { Choice } from '#lib/ui/choice.js';
import { TextField } from '#lib/ui/field.js';
import { NumberField } from '#lib/ui/number-field.js';
import { DEFAULT_EMBED_HEIGHT, type EmbedOptions } from '../embed/build-timeline-embed.js';

/**
 * The title is optional in EmbedOptions but required here, because the text field shows a string.
 * An empty one means no heading.
 */
export type EmbedSettingsValue = EmbedOptions & { height: number; title: string };

const THEMES = [
  { value: 'dark', label: 'Dark' },
  { value: 'light', label: 'Light' },
] as const;

type EmbedSettingsProps = { value: EmbedSettingsValue; onChange: (value: EmbedSettingsValue) => void };

export function EmbedSettings({ value, onChange }: EmbedSettingsProps) {
  // The later spread wins, so a new theme leaves height, title and attribution as they were. Each
  // call starts from the value of this render; a second one before the next render would undo the
  // first.
  const change = (fields: Partial<EmbedSettingsValue>) => onChange({ ...value, ...fields });
  return (
    <div className="flex flex-col gap-4">
      <div className="flex flex-wrap items-end gap-4">
        <div className="flex h-9 items-center">
          <Choice
            label="Theme"
            options={THEMES}
            value={value.theme}
            onChange={(theme) => change({ theme })}
          />
        </div>
        <NumberField
          isLive
          label="Height (px)"
          range={{ min: 200, max: 1000, isZeroNone: true }}
          value={value.height}
          whenEmpty={DEFAULT_EMBED_HEIGHT}
          onCommit={(height) => change({ height })}
          className="w-24"
        />
        <TextField
          label="Heading (optional)"
          placeholder="e.g. My Timeline"
          value={value.title}
          onChange={({ target }) => change({ title: target.value })}
          className="min-w-40 flex-1"
        />
      </div>
      <Checkbox
        label="Show a small “Made with Kestrelbay” link"
        isChecked={value.attribution}
        onChange={(attribution) => change({ attribution })}
      />
    </div>
  );
}

import { Select, type SelectOption } from '#lib/ui/select.js';
import { describeModelEnd } from '#lib/words/model-names.js';
import type { SelectableModels } from '#shared/models/routing.js';
import { formatPolicyModelLabel } from './policy-model-label.js';

type PolicyModelSelectProps = {
  label: string;
  isLabelHidden?: boolean;
  /** The id of the chosen model; empty for the default. */
  value: string;
  choices: SelectableModels;
  /** Offers only models of this side. */
  side?: 'local' | 'cloud';
  hasDefault?: boolean;
  title: string;
  disabled?: boolean;
  onPick: (modelId: string) => void;
};

export function PolicyModelSelect({
  value,
  choices,
  side,
  hasDefault,
  title,
  onPick,
  ...field
}: PolicyModelSelectProps) {
  const offered: SelectOption[] = [
    ...(side === 'cloud' ? [] : choices.local.map((choice) => toOption(choice, 'Local (on-device)'))),
    ...(side === 'local' ? [] : choices.cloud.map((choice) => toOption(choice, 'Cloud'))),
  ];
  const options: SelectOption[] = hasDefault ? [{ value: '', label: 'Default' }] : [];
  // A model that is gone by now is still what is set.
  if (value && !offered.some((option) => option.value === value)) {
    options.push({ value, label: formatPolicyModelLabel(value), detail: describeModelEnd(value) });
  }
  return (
    <div title={title}>
      <Select {...field} isSmall value={value} options={[...options, ...offered]} onChange={onPick} />
    </div>
  );
}

/** The server calls a provider's model by its id. */
function toOption({ id, label }: { id: string; label: string }, group: string): SelectOption {
  return {
    value: id,
    label: label === id ? formatPolicyModelLabel(id) : label,
    detail: describeModelEnd(id),
    group,
  };
}

import { Select } from '#lib/ui/select.js';
import type { ChatProvider } from '#shared/graph/node-families.js';
import type { useLocalModelChoice } from '../../canvas/nodes/chat/input/use-local-model-choice.js';
import { useModelOptions } from './use-model-options.js';

type ModelChoiceProps = {
  provider: ChatProvider;
  providers: ChatProvider[];
  onChange: (provider: ChatProvider) => void;
  localModel: ReturnType<typeof useLocalModelChoice>;
  disabled: boolean;
};

/** Who answers the next message. */
export function ModelChoice({ provider, providers, onChange, localModel, disabled }: ModelChoiceProps) {
  const { models, model, setModel } = localModel;
  const { options, findValue, choose } = useModelOptions(providers);
  return (
    <>
      <Select
        label="Answered by"
        isLabelHidden
        isSmall
        className="w-fit min-w-32"
        disabled={disabled}
        value={findValue(provider)}
        options={options}
        onChange={(value) => onChange(choose(value))}
      />
      {provider === 'local' && (
        <Select
          label="Local model"
          isLabelHidden
          isSmall
          className="w-56 min-w-0"
          disabled={disabled}
          value={model}
          placeholder="Select model..."
          options={[...new Set([...models, model])]
            .filter(Boolean)
            .map((name) => ({ value: name, label: name }))}
          onChange={setModel}
        />
      )}
    </>
  );
}

import type { ChatProvider } from '../../../../shared/graph/node-families.js';
import type { useLocalModelChoice } from '../../canvas/nodes/chat/input/use-local-model-choice.js';
import { Select } from '../../lib/ui/select.js';
import { useModelNames } from './use-model-names.js';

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
  const nameOf = useModelNames();
  return (
    <>
      <Select
        label="Answered by"
        isLabelHidden
        isSmall
        className="w-fit min-w-32"
        disabled={disabled}
        value={provider}
        options={providers.map((id) => ({ value: id, label: nameOf(id) }))}
        // Only what is offered can be chosen.
        onChange={(id) => onChange(id as ChatProvider)}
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

import { Select } from '#lib/ui/select.js';
import { openView } from '#lib/window/navigation.js';
import { useChatActions } from '../../../actions/chat-actions.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import { NodeButton } from '../../kit/node-button.js';
import { Composer, type ComposerProps } from './composer.js';
import { useLocalModelChoice } from './use-local-model-choice.js';

/** Writes to a model on this computer, which the user picks here. */
export function LocalComposer(props: ComposerProps) {
  const { id, data } = props;
  const canvas = useCanvas();
  const { submitLocalChatStream } = useChatActions();
  const { models, hasNone, model, setModel, saveAsDefault } = useLocalModelChoice(data.model);

  // A model that has been deleted since is still shown as what it is: the node's choice.
  const names = [...new Set(['', ...models, model])];

  function submit(message: string): void {
    // A retry, on a new branch or after a failure, has only what the node itself remembers.
    if (model) canvas.updateNodeData(id, { model });
    submitLocalChatStream(message, id, model);
  }

  async function save(): Promise<void> {
    await saveAsDefault();
    canvas.updateNodeData(id, { model });
  }

  if (hasNone) {
    return (
      <Composer {...props} modelId="" isBlocked submit={submit}>
        <div className="flex items-center justify-between gap-2 text-ink-faint text-xs">
          There is no model on this computer yet.
          <NodeButton onClick={() => openView('localModels')}>Download a model</NodeButton>
        </div>
      </Composer>
    );
  }
  return (
    <Composer {...props} modelId={model} isBlocked={!model} submit={submit}>
      <div className="flex items-center justify-end gap-1.5">
        <Select
          label="Local model"
          isLabelHidden
          className="nodrag min-w-0 max-w-80 flex-1 [&_button]:h-7 [&_button]:px-2 [&_button]:text-xs"
          value={model}
          options={names.map((name) => ({ value: name, label: name || 'Select model...' }))}
          onChange={setModel}
        />
        <NodeButton title="Use this model here and for new chats" onClick={() => void save()}>
          Save
        </NodeButton>
      </div>
    </Composer>
  );
}

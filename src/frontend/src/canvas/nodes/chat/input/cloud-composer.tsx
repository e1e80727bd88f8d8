import type { ChatProvider } from '../../../../../../shared/graph/node-families.js';
import { nameModel } from '../../../../lib/model-names.js';
import { useSettings } from '../../../../lib/settings.js';
import { useChatActions } from '../../../actions/chat-actions.js';
import { SUBMITTERS_BY_NODE_TYPE } from '../../../actions/submitters.js';
import { CLOUD_PROVIDER_OF } from '../../kit/provider-needs.js';
import { Composer, type ComposerProps } from './composer.js';

/** Writes to a cloud model, or to the assistant, which tells which model it prefers. */
export function CloudComposer(props: ComposerProps) {
  const { id, type, kind, data } = props;
  const actions = useChatActions();
  const modelId = useConfiguredModel(kind.provider);
  return (
    <Composer
      {...props}
      modelId={modelId}
      submit={(message) => actions[SUBMITTERS_BY_NODE_TYPE[type]!](message, id)}
    >
      {kind.provider === 'lumora' && (
        <p className="truncate text-ink-faint text-xs">
          Model:{' '}
          <strong className="font-medium text-ink-soft">
            {data.contextMetrics?.modelName || (modelId ? `Preferred (${nameModel(modelId)})` : 'Preferred')}
          </strong>
        </p>
      )}
    </Composer>
  );
}

/** Empty until it is known. */
function useConfiguredModel(provider: ChatProvider): string {
  const { data: settings } = useSettings();
  if (!settings) return '';
  if (provider === 'lumora') return settings.selectedModel;
  return provider === 'local' ? settings.localBaseModel : settings.models[CLOUD_PROVIDER_OF[provider]];
}

/*
 * Puts the shared composer together with what depends on the provider. The submit action is found
 * by the node type and gets the message with the node id, and the model id comes from the
 * settings.
 */
import { useSettings } from '#lib/settings/settings.js';
import type { ChatProvider } from '#shared/graph/node-families.js';
import { useChatActions } from '../../../actions/chat-actions.js';
import { SUBMITTERS_BY_NODE_TYPE } from '../../../actions/submitters.js';
import { CLOUD_PROVIDER_OF } from '../../kit/provider-needs.js';
import { Composer, type ComposerProps } from './composer.js';
import { ModelField } from './model-field.js';

/** Writes to a cloud model, or to the assistant, which tells which model it prefers. */
export function CloudComposer(props: ComposerProps) {
  const { id, type, kind } = props;
  const actions = useChatActions();
  const modelId = useConfiguredModel(kind.provider);
  return (
    <Composer
      {...props}
      modelId={modelId}
      submit={(message) => actions[SUBMITTERS_BY_NODE_TYPE[type]!](message, id)}
      modelChoice={kind.provider !== 'local' && <ModelField provider={kind.provider} />}
    />
  );
}

/** Empty until it is known. */
function useConfiguredModel(provider: ChatProvider): string {
  const { data: settings } = useSettings();
  if (!settings) return '';
  // `lumora` keeps its choice outside `models`, so it must be told apart before the lookup below.
  if (provider === 'lumora') return settings.selectedModel;
  return provider === 'local' ? settings.localBaseModel : settings.models[CLOUD_PROVIDER_OF[provider]];
}

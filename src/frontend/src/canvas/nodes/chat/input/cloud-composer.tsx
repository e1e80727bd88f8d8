import { useCallback, useEffect, useState } from 'react';
import { ownValue } from '../../../../../../shared/records.js';
import { getJson } from '../../../../lib/api.js';
import { useWindowEvent } from '../../../../lib/window-events.js';
import { useChatActions } from '../../../actions/chat-actions.js';
import { SUBMITTERS_BY_NODE_TYPE } from '../../../actions/submitters.js';
import { CLOUD_PROVIDER_OF } from '../../kit/provider-needs.js';
import { Composer, type ComposerProps } from './composer.js';

type ModelSettings = { selectedModel?: string; models?: Record<string, string | undefined> };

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
            {data.contextMetrics?.modelName || (modelId ? `Preferred (${modelId})` : 'Preferred')}
          </strong>
        </p>
      )}
    </Composer>
  );
}

/** Empty until it is known; a failure leaves what was known. */
function useConfiguredModel(provider: string): string {
  const [modelId, setModelId] = useState('');
  const load = useCallback(async () => {
    const settings = await getJson<ModelSettings>('/api/settings').catch(() => null);
    const configured =
      provider === 'lumora'
        ? settings?.selectedModel
        : settings?.models?.[ownValue(CLOUD_PROVIDER_OF, provider) ?? ''];
    if (configured) setModelId(configured);
  }, [provider]);
  useEffect(() => void load(), [load]);
  useWindowEvent('kestrelbay:refresh-model-info', load);
  return modelId;
}

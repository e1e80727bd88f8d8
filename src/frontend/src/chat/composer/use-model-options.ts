import { useAnswer } from '#lib/server/use-answer.js';
import type { SelectOption } from '#lib/ui/select.js';
import { describeModelEnd } from '#lib/words/model-names.js';
import type { ChatProvider } from '#shared/graph/node-families.js';
import type { ModelInfo } from '#shared/models/model-info.js';
import { saveModelChoice } from '../../canvas/chrome/model-bar/save-model-choice.js';
import { PROVIDER_LOOK } from '../../canvas/nodes/kit/provider-look.js';
import { CLOUD_PROVIDER_OF } from '../../canvas/nodes/kit/provider-needs.js';
import { nameSpeaker } from '../name-speaker.js';

type Answerer = { provider: ChatProvider; model?: string };

/** All models that can answer, as the canvas offers them. Which model of a provider answers holds for all messages to it. */
export function useModelOptions(providers: ChatProvider[]) {
  const { data } = useAnswer<Partial<ModelInfo>>('/api/model-info');

  function findModel(provider: ChatProvider): string | undefined {
    const { selectedModels, model } = data ?? {};
    if (provider === 'local') return undefined;
    return provider === 'lumora'
      ? (selectedModels?.preferred ?? model)
      : selectedModels?.[CLOUD_PROVIDER_OF[provider]];
  }

  function listOptions(provider: ChatProvider): SelectOption[] {
    const current = findModel(provider);
    const isCloud = provider !== 'local' && provider !== 'lumora';
    const offered = isCloud ? (data?.availableModels?.[CLOUD_PROVIDER_OF[provider]] ?? []) : [];
    return [...new Set([...offered, current])]
      .filter((model, _index, all) => model || all.length === 1)
      .map((model) => ({
        value: toValue({ provider, model }),
        label: nameSpeaker(provider, model),
        detail: model && describeModelEnd(model),
        ...(isCloud && { group: PROVIDER_LOOK[provider].label }),
      }));
  }

  return {
    options: providers.flatMap(listOptions),
    findValue: (provider: ChatProvider) => toValue({ provider, model: findModel(provider) }),
    /** Gives the provider that the chosen model is from. */
    choose(value: string): ChatProvider {
      const [provider, ...rest] = value.split('/');
      const model = rest.join('/');
      // Only what is offered can be chosen.
      const chosen = provider as ChatProvider;
      if (chosen !== 'local' && chosen !== 'lumora' && model && model !== findModel(chosen)) {
        void saveModelChoice({ models: { [CLOUD_PROVIDER_OF[chosen]]: model } });
      }
      return chosen;
    },
  };
}

function toValue({ provider, model = '' }: Answerer): string {
  return `${provider}/${model}`;
}

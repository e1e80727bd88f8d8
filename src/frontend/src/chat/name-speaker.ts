import { isModelKnown, nameModel } from '#lib/words/model-names.js';
import type { ChatProvider } from '#shared/graph/node-families.js';
import { PROVIDER_LOOK } from '../canvas/nodes/kit/provider-look.js';

/** Who answers, by the name of the model as far as it is known. Lumora stays herself with any model. */
export function nameSpeaker(provider: ChatProvider, model: string | undefined): string {
  const { label } = PROVIDER_LOOK[provider];
  if (!isModelKnown(model) || provider === 'local') return label;
  return provider === 'lumora' ? `${label} (${nameModel(model)})` : nameModel(model);
}

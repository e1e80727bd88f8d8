import { useProviderAvailability } from '#lib/settings/use-provider-availability.js';
import { type ChatProvider, NODE_TYPE_PROVIDER } from '#shared/graph/node-families.js';
import { FAMILY_KEYS, NAMED_PROVIDERS } from '#shared/models/catalog.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { PROVIDER_NEEDS } from '../../canvas/nodes/kit/provider-needs.js';
import type { Conversation } from '../conversation.js';

const PROVIDERS: ChatProvider[] = [...NAMED_PROVIDERS.map((id) => FAMILY_KEYS[id]), 'local', 'lumora'];

type Place = Pick<Conversation, 'openInput' | 'end' | 'lastInput'>;

/** Who answers the next message: whoever its node is for, else whoever spoke last; and who else could. */
export function useNextProvider({ openInput, end, lastInput }: Place) {
  const availability = useProviderAvailability();
  const available = PROVIDERS.filter((id) => availability[PROVIDER_NEEDS[id]]);
  const spokeLast = [end, lastInput].map((node) => ownValue(NODE_TYPE_PROVIDER, node?.type ?? ''));
  const provider =
    ownValue(NODE_TYPE_PROVIDER, openInput?.type ?? '') ??
    spokeLast.find((id) => id && available.includes(id)) ??
    available[0] ??
    'claude';
  return {
    provider,
    providers: PROVIDERS.filter((id) => id === provider || available.includes(id)),
    hasNone: availability.loaded && available.length === 0,
  };
}

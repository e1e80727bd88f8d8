import { useState } from 'react';
import type { CloudProvider } from '../../../shared/models/catalog.js';
import { useProviderAvailability } from '../lib/use-provider-availability.js';

const PROVIDERS: readonly { value: CloudProvider; label: string }[] = [
  { value: 'anthropic', label: 'Claude' },
  { value: 'openai', label: 'GPT' },
  { value: 'google', label: 'Gemini' },
  { value: 'xai', label: 'Grok' },
];

/** Who draws the ikigai: the first with a key until the user chooses. Local models are not up to it. */
export function useDrawingProvider() {
  const availability = useProviderAvailability();
  const [chosen, choose] = useState<CloudProvider>('anthropic');
  const options = PROVIDERS.filter(({ value }) => availability[value]);
  const provider = options.some(({ value }) => value === chosen) ? chosen : (options[0]?.value ?? chosen);
  return { options, provider, choose: (value: string) => choose(value as CloudProvider) };
}

import { useState } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import type { GlimmerworkProviders } from '#shared/graph/glimmerwork.js';
import type { CloudProvider } from '#shared/models/catalog.js';

/** Who draws the ikigai: the first with a key until the user chooses. Local models are not up to it. */
export function useDrawingProvider() {
  const { data, isLoading } = useAnswer<GlimmerworkProviders>('/api/glimmerwork/providers');
  const [chosen, choose] = useState<CloudProvider>('anthropic');
  const options = (data?.providers ?? []).flatMap(({ id, name }) =>
    id === 'local' ? [] : { value: id, label: name },
  );
  const provider = options.some(({ value }) => value === chosen) ? chosen : (options[0]?.value ?? chosen);
  return {
    /** Until then, the drawing would go to a provider without a key. */
    isLoading,
    options,
    provider,
    choose: (value: string) => choose(value as CloudProvider),
    hasNone: data !== null && options.length === 0,
  };
}

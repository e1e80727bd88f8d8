import { Check } from 'lucide-react';
import { Button } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import { openView } from '#lib/window/navigation.js';
import { CLOUD_PROVIDERS, PROVIDERS } from '#shared/models/catalog.js';
import type { Dashboard } from '../dashboard.js';

export function ProviderChips({ apiKeys, has }: Pick<Dashboard, 'apiKeys' | 'has'>) {
  return (
    <div className="mb-2 flex flex-wrap items-center gap-x-3 gap-y-2">
      {CLOUD_PROVIDERS.map((id) => (
        <ProviderChip
          key={id}
          name={id === 'xai' ? PROVIDERS[id].family : PROVIDERS[id].maker}
          colour={PROVIDERS[id].accent}
          isActive={Boolean(apiKeys?.[id])}
        />
      ))}
      <ProviderChip name="Local" colour="var(--color-local)" isActive={has.localModels} />
      <Button size="small" onClick={() => openView('apiProviders')}>
        Manage Keys
      </Button>
    </div>
  );
}

function ProviderChip({ name, colour, isActive }: { name: string; colour: string; isActive: boolean }) {
  return (
    <span
      className={classNames('flex items-center gap-1.5 text-sm', isActive ? 'text-ink' : 'text-ink-faint')}
    >
      <span
        aria-hidden
        className={classNames('size-2 rounded-full', !isActive && 'opacity-40')}
        style={{ background: colour }}
      />
      {name}
      {isActive && <Check role="img" aria-label="connected" className="size-3.5 text-good" />}
    </span>
  );
}

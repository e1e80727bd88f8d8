import { Check } from 'lucide-react';
import { Button } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import { openView } from '#lib/window/navigation.js';
import type { Dashboard } from '../dashboard.js';

export function ProviderChips({ apiKeys, has }: Pick<Dashboard, 'apiKeys' | 'has'>) {
  return (
    <div className="mb-2 flex flex-wrap items-center gap-x-3 gap-y-2">
      <ProviderChip name="OpenAI" dotLook="bg-gpt" isActive={Boolean(apiKeys?.openai)} />
      <ProviderChip name="Anthropic" dotLook="bg-claude" isActive={Boolean(apiKeys?.anthropic)} />
      <ProviderChip name="Google" dotLook="bg-gemini" isActive={Boolean(apiKeys?.google)} />
      <ProviderChip name="Grok" dotLook="bg-grok" isActive={Boolean(apiKeys?.xai)} />
      <ProviderChip name="Local" dotLook="bg-local" isActive={has.localModels} />
      <Button size="small" onClick={() => openView('apiProviders')}>
        Manage Keys
      </Button>
    </div>
  );
}

function ProviderChip({ name, dotLook, isActive }: { name: string; dotLook: string; isActive: boolean }) {
  return (
    <span
      className={classNames('flex items-center gap-1.5 text-sm', isActive ? 'text-ink' : 'text-ink-faint')}
    >
      <span aria-hidden className={classNames('size-2 rounded-full', dotLook, !isActive && 'opacity-40')} />
      {name}
      {isActive && <Check role="img" aria-label="connected" className="size-3.5 text-good" />}
    </span>
  );
}

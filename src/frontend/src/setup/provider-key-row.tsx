import { ArrowUpRight, Check, LoaderCircle } from 'lucide-react';
import { classNames } from '#lib/ui/class-names.js';
import { type CloudProvider, PROVIDERS } from '#shared/models/catalog.js';
import { KeyField } from '../providers/key-field.js';
import { findKeyFault, type SetupKey } from './use-setup-keys.js';

type ProviderKeyRowProps = {
  provider: CloudProvider;
  value: SetupKey;
  onEnter: (text: string) => void;
};

export function ProviderKeyRow({ provider, value, onEnter }: ProviderKeyRowProps) {
  const { maker: name, family, accent, keyPrefix, keyPage } = PROVIDERS[provider];
  const { text, isSaved, trial } = value;
  const isAccepted = trial !== null && trial !== 'running' && trial.ok;
  const fault = findKeyFault(value);
  const hasKey = isSaved || Boolean(text?.trim());

  return (
    <li className="flex min-h-14.5 items-start gap-4">
      <div className="w-32 shrink-0">
        <p className="flex items-center gap-2 font-medium">
          <span aria-hidden className="size-2 rounded-full" style={{ background: accent }} />
          {name}
          {hasKey && !fault && (
            <Check
              role="img"
              aria-label="Key entered"
              className={classNames('size-4', isAccepted ? 'text-good' : 'text-ink-faint')}
            />
          )}
        </p>
        <p className="pl-4 text-ink-faint text-xs">{family} models</p>
      </div>
      {isSaved && text === null ? (
        <p className="flex-1 py-2 text-ink-soft text-sm">Previously saved key detected</p>
      ) : (
        <div className="flex flex-1 items-start gap-1">
          <KeyField
            label={`${name} API key`}
            placeholder={`${keyPrefix}…`}
            value={text ?? ''}
            onChange={(event) => onEnter(event.target.value)}
            error={fault}
            hint={<TrialNote provider={name} isRunning={trial === 'running'} isAccepted={isAccepted} />}
          />
        </div>
      )}
      <a
        href={keyPage}
        target="_blank"
        rel="noreferrer"
        aria-label={`Get key from ${name}`}
        className="flex items-center gap-0.5 py-2 text-info text-sm hover:underline"
      >
        Get key <ArrowUpRight aria-hidden className="size-3.5" />
      </a>
    </li>
  );
}

/** Always takes its line, so that nothing moves while the user types. */
function TrialNote({
  provider,
  isRunning,
  isAccepted,
}: {
  provider: string;
  isRunning: boolean;
  isAccepted: boolean;
}) {
  return (
    <span role="status" className="flex h-4 items-center gap-1">
      {isRunning && (
        <>
          <LoaderCircle aria-hidden className="size-3 animate-spin" /> Asking {provider}…
        </>
      )}
      {isAccepted && <span className="text-good">{provider} accepts this key</span>}
    </span>
  );
}

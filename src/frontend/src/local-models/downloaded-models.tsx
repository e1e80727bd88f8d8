import { LoaderCircle, Trash2 } from 'lucide-react';
import type { LocalModelInfo } from '../../../shared/models/local-models.js';
import { classNames } from '../lib/class-names.js';
import { Button, IconButton } from '../lib/ui/button.js';
import { Card } from '../lib/ui/card.js';
import { StarButton } from '../lib/ui/star-button.js';
import { formatModelSize } from './local-model-facts.js';
import type { useModelCommands } from './use-model-commands.js';

type Commands = ReturnType<typeof useModelCommands>;

type DownloadedModelsProps = { models: LocalModelInfo[]; preferredModel?: string; commands: Commands };

export function DownloadedModels({ models, preferredModel, commands }: DownloadedModelsProps) {
  return (
    <Card title="Downloaded Models">
      {models.length === 0 && (
        <p className="text-ink-soft text-sm">
          No models downloaded yet. Choose one from the recommended list below, or paste a HuggingFace URL.
        </p>
      )}
      <ul className="flex flex-col gap-2">
        {models.map((model) => (
          <ModelRow
            key={model.filename}
            model={model}
            isPreferred={preferredModel === `local:${model.filename}`}
            commands={commands}
          />
        ))}
      </ul>
    </Card>
  );
}

type ModelRowProps = { model: LocalModelInfo; isPreferred: boolean; commands: Commands };

function ModelRow({ model, isPreferred, commands }: ModelRowProps) {
  const { filename, name, architecture, sizeMB, splitParts, parameterCount, isLoaded } = model;
  const { isRunning, loading, load, unload, remove, prefer } = commands;
  const isBusy = isRunning();
  const facts = [
    filename,
    formatModelSize(sizeMB),
    splitParts !== undefined && splitParts > 1 && `${splitParts} parts`,
    parameterCount !== null && `${(parameterCount / 1e9).toFixed(1)}B params`,
  ].filter(Boolean);
  return (
    <li
      className={classNames(
        'flex items-center gap-3 rounded-md border px-4 py-3',
        isLoaded ? 'border-good/40 bg-good/10' : 'border-line',
      )}
    >
      {isLoaded && <span role="img" aria-label="Loaded" className="size-2 shrink-0 rounded-full bg-good" />}
      <div className="min-w-0 flex-1">
        <p className="text-sm">
          <strong className="font-medium">{name}</strong>{' '}
          {architecture !== 'unknown' && <span className="text-ink-faint text-xs">{architecture}</span>}
        </p>
        <p className="truncate text-ink-faint text-xs" title={filename}>
          {facts.join(' · ')}
        </p>
      </div>
      <StarButton
        model={name}
        isPreferred={isPreferred}
        size="normal"
        label={isPreferred ? 'This is your Lumora model' : 'Set as Lumora model (runs on-device, no API key)'}
        disabled={isBusy}
        onClick={() => prefer(filename)}
      />
      {isLoaded ? (
        <Button disabled={isBusy} onClick={unload}>
          Unload
        </Button>
      ) : loading.isRunning && loading.progress?.filename === filename ? (
        <Button title="Stop loading" disabled={loading.isStopping} onClick={loading.stop}>
          <LoaderCircle className="animate-spin" />
          Stop
        </Button>
      ) : (
        <Button disabled={isBusy} onClick={() => load(filename)}>
          Load
        </Button>
      )}
      <IconButton label="Delete model" disabled={isBusy} onClick={() => remove(filename)}>
        <Trash2 />
      </IconButton>
    </li>
  );
}

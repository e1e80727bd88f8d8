/*
 * Lists the models on this computer with their facts and the buttons to prefer, load, unload or
 * delete them. The card hands the same `commands` and `status` to its rows, so a command begun in
 * one row can lock the buttons of the others. The rows keep no state: what a click changes comes
 * back through the props.
 */
import { LoaderCircle, Trash2 } from 'lucide-react';
import { Badge } from '#lib/ui/badge.js';
import { Button, IconButton } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { StarButton } from '#lib/ui/star-button.js';
import { SubjectItem, SubjectName } from '#lib/ui/subject.js';
import type { LocalModelInfo, LocalModelStatus, RecommendedModel } from '#shared/models/local-models.js';
import { ContextWindow } from './context-window.js';
import { formatModelSize, nameLocalModel } from './local-model-facts.js';
import { UNLOADING, type useModelCommands } from './use-model-commands.js';

type Shared = {
  recommended: readonly RecommendedModel[];
  status: LocalModelStatus | null;
  commands: ReturnType<typeof useModelCommands>;
};

/**
 * `preferredModel` is an id with a prefix, not a bare file name: "local:qwen.gguf" marks the row
 * whose file is "qwen.gguf".
 */
type DownloadedModelsProps = Shared & { models: LocalModelInfo[]; preferredModel?: string };

export function DownloadedModels({ models, preferredModel, ...shared }: DownloadedModelsProps) {
  // With no models the `ul` is still rendered, but `empty:hidden` takes it and its negative margin
  // out of the layout.
  return (
    <Card title="Downloaded Models">
      {models.length === 0 && (
        <p className="text-ink-soft text-sm">
          No models downloaded yet. Choose one from the recommended list below, or paste a HuggingFace URL.
        </p>
      )}
      <ul className="-my-3 divide-y divide-line empty:hidden">
        {models.map((model) => (
          <ModelRow
            key={model.filename}
            model={model}
            isPreferred={preferredModel === `local:${model.filename}`}
            {...shared}
          />
        ))}
      </ul>
    </Card>
  );
}

type ModelRowProps = Shared & { model: LocalModelInfo; isPreferred: boolean };

function ModelRow({ model, isPreferred, recommended, status, commands }: ModelRowProps) {
  const { filename, architecture, sizeMB, splitParts, parameterCount, isLoaded } = model;
  const { isRunning, loading, load, unload, remove, prefer } = commands;
  // Locks star, Load, Unload and Delete. The Stop button leaves it out and looks at
  // `loading.isStopping` instead, because it has to work while the load is still running.
  const isBusy = isRunning();
  const name = nameLocalModel(filename, recommended);
  // Facts that do not apply become `false` and are filtered out before joining. A file of 5680 MB
  // in one part with 7,000,000,000 parameters gives its name, "5.5 GB" and "7.0B params", with no
  // word about parts.
  const facts = [
    filename,
    formatModelSize(sizeMB),
    splitParts !== undefined && splitParts > 1 && `${splitParts} parts`,
    parameterCount !== null && `${(parameterCount / 1e9).toFixed(1)}B params`,
  ].filter(Boolean);
  // One place holds three buttons, tested in this order: Unload for a loaded model, Stop for the
  // file that is being loaded, Load for the rest. Comparing `loading.progress?.filename` with this
  // file keeps Stop out of the other rows. The context window needs both the row's `isLoaded` and
  // `status.loaded`, as `status` may be null while the list is there.
  return (
    <SubjectItem className="flex flex-wrap items-center gap-x-3 gap-y-2 py-3">
      <div className="min-w-64 flex-1">
        <p className="flex flex-wrap items-center gap-x-2 gap-y-1">
          <strong className="min-w-0 break-words font-medium">
            <SubjectName>{name}</SubjectName>
          </strong>
          {architecture !== 'unknown' && <span className="text-ink-faint text-xs">{architecture}</span>}
          {isPreferred && <Badge tone="sun">Lumora model</Badge>}
          {isLoaded && <Badge tone="good">Active</Badge>}
        </p>
        <p className="break-words text-ink-faint text-sm">{facts.join(' · ')}</p>
        {isLoaded && status?.loaded && <ContextWindow status={status} />}
      </div>
      <div className="flex items-center gap-2">
        <StarButton
          model={name}
          isPreferred={isPreferred}
          size="normal"
          label={
            isPreferred ? 'This is your Lumora model' : 'Set as Lumora model (runs on-device, no API key)'
          }
          disabled={isBusy}
          onClick={() => prefer(filename)}
        />
        {isLoaded ? (
          <Button isBusy={isRunning(UNLOADING)} disabled={isBusy} title="Frees its memory" onClick={unload}>
            Unload
          </Button>
        ) : loading.isRunning && loading.progress?.filename === filename ? (
          <Button title="Stop loading" disabled={loading.isStopping} onClick={loading.stop}>
            <LoaderCircle className="animate-spin" /> Stop
          </Button>
        ) : (
          <Button
            disabled={isBusy}
            title="Without this, it loads with the first question"
            onClick={() => load(filename)}
          >
            Load
          </Button>
        )}
        <IconButton label="Delete model" disabled={isBusy} onClick={() => remove(filename)}>
          <Trash2 />
        </IconButton>
      </div>
    </SubjectItem>
  );
}

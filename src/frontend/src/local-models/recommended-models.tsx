import { Check } from 'lucide-react';
import type {
  LocalModelInfo,
  LocalModelStatus,
  RecommendedModel,
} from '../../../shared/models/local-models.js';
import { ownValue } from '../../../shared/unknown-values.js';
import { classNames } from '../lib/class-names.js';
import { Badge } from '../lib/ui/badge.js';
import { Button } from '../lib/ui/button.js';
import { Card } from '../lib/ui/card.js';
import { DownloadState } from './download-state.js';
import { findFittingModel, formatModelSize, isDownloaded } from './local-model-facts.js';
import type { useDownload } from './use-download.js';

const TAG_TONES = { recommended: 'good', vision: 'local', lightweight: 'info', popular: 'sun' } as const;

type Download = ReturnType<typeof useDownload>;

type RecommendedModelsProps = {
  entries: RecommendedModel[];
  models: LocalModelInfo[];
  /** Null until it is known what the computer can do. */
  status: LocalModelStatus | null;
  download: Download;
};

export function RecommendedModels({ entries, models, status, download }: RecommendedModelsProps) {
  const fitting = status && findFittingModel(entries, status);
  const sorted = fitting ? [fitting, ...entries.filter((entry) => entry !== fitting)] : entries;
  return (
    <Card
      title="Recommended Models"
      description={
        status &&
        !status.gpu &&
        'This computer runs models on its processor alone, where small ones answer soonest.'
      }
    >
      <ul className="grid grid-cols-2 gap-3 @4xl:grid-cols-3">
        {sorted.map((entry) => (
          <Entry
            key={entry.uri}
            entry={entry}
            isFitting={entry === fitting}
            isThere={isDownloaded(entry, models)}
            download={download}
          />
        ))}
      </ul>
    </Card>
  );
}

function Entry({
  entry,
  isFitting,
  isThere,
  download,
}: {
  entry: RecommendedModel;
  isFitting: boolean;
  isThere: boolean;
  download: Download;
}) {
  const { name, uri, mmprojUri, sizeMB, tags, description } = entry;
  return (
    <li
      className={classNames(
        'flex flex-col items-start gap-2 rounded-md border bg-raised p-4',
        isFitting ? 'border-sun' : 'border-line',
      )}
    >
      {isFitting && <p className="font-medium text-sm text-sun">Best for this computer</p>}
      <div className="flex w-full items-baseline justify-between gap-2">
        <h3 className="font-medium text-sm">{name}</h3>
        <span className="whitespace-nowrap text-ink-faint text-xs">{formatModelSize(sizeMB)}</span>
      </div>
      <div className="flex flex-wrap gap-1">
        {tags.map((tag) => (
          <Badge key={tag} tone={ownValue(TAG_TONES, tag)}>
            {tag}
          </Badge>
        ))}
      </div>
      <p className="flex-1 text-ink-faint text-sm">{description}</p>
      <div className="mt-1 flex min-h-8 w-full items-center">{action()}</div>
    </li>
  );

  function action() {
    if (download.progress?.uri === uri) return <DownloadState download={download} />;
    if (isThere) {
      return (
        <p className="flex items-center gap-2 text-good text-sm">
          <Check aria-hidden className="size-4" /> Already downloaded
        </p>
      );
    }
    return (
      <Button
        look={isFitting ? 'primary' : 'secondary'}
        disabled={download.progress !== null}
        onClick={() => download.start({ modelUri: uri, mmprojUri })}
        aria-label={`Download ${name}`}
      >
        Download
      </Button>
    );
  }
}

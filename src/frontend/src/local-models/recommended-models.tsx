import { Check } from 'lucide-react';
import type { LocalModelInfo, RecommendedModel } from '../../../shared/models/local-models.js';
import { ownValue } from '../../../shared/unknown-values.js';
import { Badge } from '../lib/ui/badge.js';
import { Button } from '../lib/ui/button.js';
import { Card } from '../lib/ui/card.js';
import { DownloadState } from './download-state.js';
import { formatModelSize, isDownloaded } from './local-model-facts.js';
import type { useDownload } from './use-download.js';

const TAG_TONES = { recommended: 'good', vision: 'local', lightweight: 'info', popular: 'sun' } as const;

type Download = ReturnType<typeof useDownload>;

type RecommendedModelsProps = { entries: RecommendedModel[]; models: LocalModelInfo[]; download: Download };

export function RecommendedModels({ entries, models, download }: RecommendedModelsProps) {
  return (
    <Card title="Recommended Models">
      <ul className="grid grid-cols-2 gap-3 @4xl:grid-cols-3">
        {entries.map((entry) => (
          <Entry key={entry.uri} entry={entry} isThere={isDownloaded(entry, models)} download={download} />
        ))}
      </ul>
    </Card>
  );
}

function Entry({
  entry,
  isThere,
  download,
}: {
  entry: RecommendedModel;
  isThere: boolean;
  download: Download;
}) {
  const { name, uri, mmprojUri, sizeMB, tags, description } = entry;
  return (
    <li className="flex flex-col items-start gap-2 rounded-md border border-line bg-raised p-4">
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
        disabled={download.progress !== null}
        onClick={() => download.start({ modelUri: uri, mmprojUri })}
        aria-label={`Download ${name}`}
      >
        Download
      </Button>
    );
  }
}

/*
 * Offers models to download, with the one that suits this computer set apart above a list of the
 * others. The hardware decides which is set apart and how the others are labelled; the models
 * already present decide what action an entry gets. All entries share one `download`: the entry
 * whose address is running shows its progress, and the buttons of the rest are disabled meanwhile.
 */
import { Check } from 'lucide-react';
import { useState } from 'react';
import { Badge } from '#lib/ui/badge.js';
import { Button } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import { FoldingRow } from '#lib/ui/list/folding-row.js';
import { RowList } from '#lib/ui/list/row-list.js';
import type { LocalModelInfo, RecommendedModel } from '#shared/models/local-models.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { DownloadState } from './download-state.js';
import {
  type Fit,
  findFittingModel,
  formatModelSize,
  isDownloaded,
  judgeFit,
  lacksProjector,
} from './local-model-facts.js';
import type { useDownload } from './use-download.js';
import type { Hardware } from './use-hardware.js';

/**
 * Typed as a full record of `Fit`, so a new verdict there will not compile until it has a text and
 * a colour here.
 */
const FITS: Record<Fit, { text: string; hue: string }> = {
  well: { text: 'Runs well here', hue: 'text-good' },
  slowly: { text: 'Slow on this computer', hue: 'text-ink-soft' },
  'not at all': { text: 'Too large for this computer', hue: 'text-sun' },
};

const TAG_TONES = { recommended: 'good', vision: 'local', lightweight: 'info', popular: 'sun' } as const;

type Download = ReturnType<typeof useDownload>;

type RecommendedModelsProps = {
  entries: RecommendedModel[];
  models: LocalModelInfo[];
  /** Null until it is known what the computer can do. */
  hardware: Hardware | null;
  download: Download;
};

/** The model that suits this computer, ready to be fetched; below it the others to compare. */
export function RecommendedModels({ entries, models, hardware, download }: RecommendedModelsProps) {
  // Holds one address, so opening a row closes the one that was open. This and the row keys rely
  // on `uri` being unique among the entries.
  const [openUri, setOpenUri] = useState<string | null>(null);
  // Null without hardware and undefined without entries; both lead to no highlighted model.
  // Otherwise there is always one, as `findFittingModel` falls back to the smallest. With 8192 MB
  // of VRAM an entry of 4980 MB needs 7221 and fits, while one of 5680 needs 8236 and is passed
  // over.
  const best = hardware && findFittingModel(entries, hardware);
  // Once the best model is downloaded no second best takes its place: the box disappears and the
  // model joins the list below.
  const fitting = best && !isDownloaded(best, models) ? best : null;
  // Compares by identity, which works because `fitting` is an element of this same array. When it
  // is null, all entries stay.
  const others = entries.filter((entry) => entry !== fitting);
  return (
    <section aria-label="Recommended Models">
      <h2 className="mb-3 font-semibold text-base">Recommended Models</h2>
      {fitting && (
        <section
          aria-label="Best for this computer"
          className="mb-3 flex flex-wrap items-center justify-between gap-4 rounded-lg border border-line-strong bg-raised px-5 py-4"
        >
          <div className="min-w-64 flex-1">
            <p className="text-sm text-sun">Best for this computer</p>
            <h3 className="mt-0.5 flex flex-wrap items-center gap-2 font-semibold text-lg">
              {fitting.name} <Tags tags={fitting.tags} />
            </h3>
            <p className="text-ink-soft">{fitting.purpose}</p>
            <p className="mt-1 text-ink-faint text-sm">{fitting.description}</p>
          </div>
          <div className="flex items-center gap-3">
            <EntryAction entry={fitting} isMain download={download} />
          </div>
        </section>
      )}
      {others.length > 0 && (
        <RowList label="Other models">
          {others.map((entry) => {
            // Without a GPU and with 16,000 MB of memory, 1280 MB runs well, 5680 is slow, and
            // 16,464 is too large, as it needs about 23,873 of a usable 12,000. Unknown hardware
            // gives no label.
            const fit = hardware && FITS[judgeFit(entry, hardware)];
            // `lacksProjector` has to be asked before `isDownloaded`: a model without its
            // projector counts as downloaded too, and in the other order the button to fetch the
            // projector would never appear.
            return (
              <FoldingRow
                key={entry.uri}
                isOpen={entry.uri === openUri}
                onToggle={() => setOpenUri(entry.uri === openUri ? null : entry.uri)}
                summary={
                  <span className="min-w-0 flex-1">
                    <span className="flex flex-wrap items-center gap-x-2 gap-y-1">
                      <span className="font-medium text-sm">{entry.name}</span>
                      <Tags tags={entry.tags} />
                      {fit && <span className={classNames('text-xs', fit.hue)}>{fit.text}</span>}
                    </span>
                    <span className="block text-ink-faint text-sm">{entry.purpose}</span>
                  </span>
                }
                actions={
                  lacksProjector(entry, models) ? (
                    <EntryAction entry={entry} isProjectorOnly download={download} />
                  ) : isDownloaded(entry, models) ? (
                    <p className="flex items-center gap-1.5 text-good text-xs">
                      <Check aria-hidden className="size-4" /> Already downloaded
                    </p>
                  ) : (
                    <EntryAction entry={entry} download={download} />
                  )
                }
              >
                <p className="max-w-3xl text-ink-faint text-sm">{entry.description}</p>
              </FoldingRow>
            );
          })}
        </RowList>
      )}
    </section>
  );
}

function Tags({ tags }: { tags: readonly string[] }) {
  // Tags are plain strings, and some may have no tone in `TAG_TONES`. They also serve as keys, so
  // a tag must not occur twice in one entry.
  return tags.map((tag) => (
    <Badge key={tag} tone={ownValue(TAG_TONES, tag)}>
      {tag}
    </Badge>
  ));
}

type EntryActionProps = {
  entry: RecommendedModel;
  isMain?: boolean;
  /** The model itself is there, and is not fetched again. */
  isProjectorOnly?: boolean;
  download: Download;
};

function EntryAction({ entry, isMain, isProjectorOnly, download }: EntryActionProps) {
  const { name, uri, mmprojUri, sizeMB } = entry;
  // Progress is matched by the model's address, also when just the projector is being fetched,
  // since `start` is given that address in both cases.
  if (download.progress?.uri === uri) {
    return (
      <div className="w-56">
        <DownloadState download={download} />
      </div>
    );
  }
  // `isProjectorOnly` changes the words and not the request: both addresses are sent either way.
  // The `aria-label` adds the model's name, because the visible "Download" is the same in many
  // rows.
  return (
    <>
      <span className="text-ink-faint text-xs tabular-nums">
        {isProjectorOnly ? 'Cannot see images yet' : formatModelSize(sizeMB)}
      </span>
      <Button
        look={isMain ? 'primary' : 'secondary'}
        size={isMain ? 'normal' : 'small'}
        disabled={download.progress !== null}
        onClick={() => download.start({ modelUri: uri, mmprojUri })}
        aria-label={`Download ${isProjectorOnly ? 'projector of ' : ''}${name}`}
      >
        Download{isProjectorOnly && ' projector'}
      </Button>
    </>
  );
}

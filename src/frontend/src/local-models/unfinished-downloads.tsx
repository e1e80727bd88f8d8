/*
 * Lists downloads that broke off, each with its size so far and the ways to go on with it or
 * delete it. The parent passes in the one download and the model commands, and the rows share
 * them: what runs for one row disables buttons in the others. A row whose own download is running
 * shows the progress in place of its buttons.
 */
import { Trash2 } from 'lucide-react';
import { Button, IconButton } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { SubjectItem, SubjectName } from '#lib/ui/subject.js';
import type { RecommendedModel, UnfinishedDownload } from '#shared/models/local-models.js';
import { DownloadState } from './download-state.js';
import { formatModelSize, nameLocalModel } from './local-model-facts.js';
import type { useDownload } from './use-download.js';
import type { useModelCommands } from './use-model-commands.js';

type Actions = {
  recommended: readonly RecommendedModel[];
  download: ReturnType<typeof useDownload>;
  commands: ReturnType<typeof useModelCommands>;
};

/** What is left of downloads that broke off. */
export function UnfinishedDownloads({ list, ...actions }: Actions & { list: UnfinishedDownload[] }) {
  // With nothing left over, the whole card goes, title included.
  if (list.length === 0) return null;
  return (
    <Card
      title="Unfinished Downloads"
      description="They broke off, and take up room on your disk until you go on with them or delete them."
    >
      <ul className="flex flex-col gap-2">
        {list.map((unfinished) => (
          <UnfinishedRow key={unfinished.filename} unfinished={unfinished} {...actions} />
        ))}
      </ul>
    </Card>
  );
}

function UnfinishedRow({
  unfinished,
  recommended,
  download,
  commands,
}: Actions & { unfinished: UnfinishedDownload }) {
  const { filename, receivedMB, totalMB, modelUri } = unfinished;
  // Takes one ending off, so that tiny.gguf.part is looked up as tiny.gguf. The title and the
  // delete command keep the full filename, since that is what names the leftover.
  const name = nameLocalModel(filename.replace(/\.(?:part|ipull)$/, ''), recommended);
  return (
    <SubjectItem className="flex items-center gap-3 rounded-md border border-line px-4 py-3">
      <div className="min-w-0 flex-1">
        <p title={filename} className="truncate text-sm">
          <SubjectName>{name}</SubjectName>
        </p>
        <p className="text-ink-faint text-xs tabular-nums">
          {formatModelSize(receivedMB)}
          {totalMB !== null && ` of ${formatModelSize(totalMB)}`}
        </p>
      </div>
      {actions()}
    </SubjectItem>
  );

  function actions() {
    // The uri in the progress is optional, so a row needs an address of its own before the two are
    // compared.
    if (modelUri && download.progress?.uri === modelUri) {
      return (
        <div className="w-60">
          <DownloadState download={download} />
        </div>
      );
    }
    // Without an address there is nothing to continue from, and only deleting is offered.
    // `isRunning()` is asked without a name, so a model being loaded blocks deleting as well.
    return (
      <>
        {modelUri && (
          <Button disabled={download.progress !== null} onClick={() => download.start({ modelUri })}>
            Continue
          </Button>
        )}
        <IconButton
          label="Delete unfinished download"
          disabled={commands.isRunning()}
          onClick={() => commands.removeUnfinished(filename)}
        >
          <Trash2 />
        </IconButton>
      </>
    );
  }
}

/*
 * Brings together everything about models that run on this computer: those present, unfinished
 * downloads, recommendations and options. `useLocalModels` supplies the data, while one set of
 * commands and one download are created here and passed down, so the sections agree on what is
 * running. Downloaded and unfinished models can appear while the hardware is still being examined;
 * recommendations and options wait for it. When a download ends, a toast tells whether the model
 * came complete.
 */
import { RefreshCw } from 'lucide-react';
import { IconButton } from '#lib/ui/button.js';
import { RowList } from '#lib/ui/list/row-list.js';
import { RetryNotice } from '#lib/ui/retry-notice.js';
import { Screen } from '#lib/ui/screen.js';
import { LoadingState } from '#lib/ui/states.js';
import { showToast } from '#lib/window/toast.js';
import { CustomDownload } from './custom-download.js';
import { DownloadedModels } from './downloaded-models.js';
import { HardwareRow } from './hardware-row.js';
import { lacksProjector } from './local-model-facts.js';
import { RecommendedModels } from './recommended-models.js';
import { StartupRow } from './startup-row.js';
import { ToolAccess } from './tool-access.js';
import { UnfinishedDownloads } from './unfinished-downloads.js';
import { useDownload } from './use-download.js';
import { reloadLocalModels, useLocalModels } from './use-local-models.js';
import { useModelCommands } from './use-model-commands.js';
import { VisionRuntime } from './vision-runtime.js';

export function LocalModelsView() {
  // The parts of `known` can be missing one by one, and a missing one hides its own section or is
  // replaced by an empty list. An error is therefore shown above whatever could be read, not
  // instead of it.
  const { error, isLoading, isHardwareLoading, ...known } = useLocalModels();
  const commands = useModelCommands();
  // Shared by the recommendations, the unfinished downloads and the custom form. A second instance
  // would have its own progress, and the buttons of one section would not be locked by a download
  // begun in another.
  const download = useDownload({
    name: 'model-download',
    path: '/api/local-models/download',
    failure: 'Download failed',
    onDone: ({ filename = '', vision = false }) => {
      // The finished file is checked as a list of one model. If its name belongs to an entry that
      // offers a projector, and `vision` is false, the warning stays for 12 seconds and the return
      // keeps the success message from following it. Without recommendations there is nothing to
      // compare, and success is reported.
      if (known.recommended?.some((entry) => lacksProjector(entry, [{ filename, vision }]))) {
        const message = `Downloaded ${filename}, but not its vision projector: it cannot see images yet. Below you can try again.`;
        return showToast(message, 12_000, 'warning');
      }
      showToast(`Downloaded ${filename}${vision ? ' + vision projector' : ''}`, 4000, 'success');
    },
  });
  const uri = download.progress?.uri;
  // Addresses whose progress has a place in another section. For a running download that is among
  // them the custom form shows no progress; for a typed address found in neither list it does, as
  // nothing else would show it.
  const listedUris = [
    ...(known.recommended ?? []).map(({ uri }) => uri),
    ...(known.unfinished ?? []).map(({ modelUri }) => modelUri),
  ];

  return (
    <Screen
      title="Local Models"
      description="Run AI models directly on your hardware. No API keys needed, no cost for inference. The tradeoff is a more limited in-app feature set, with variable performance that trails frontier cloud models."
      actions={
        <IconButton label="Refresh" onClick={reloadLocalModels}>
          <RefreshCw />
        </IconButton>
      }
    >
      {isLoading ? (
        <LoadingState label="Loading local model info..." />
      ) : (
        <div data-tutorial="local-models-content" className="flex flex-col gap-6">
          {error && (
            <RetryNotice onRetry={reloadLocalModels}>
              Not everything about your models could be read. {error}
            </RetryNotice>
          )}
          {known.models && (
            <DownloadedModels
              models={known.models}
              recommended={known.recommended ?? []}
              status={known.status}
              preferredModel={known.preferredModel}
              commands={commands}
            />
          )}
          {known.unfinished && (
            <UnfinishedDownloads
              list={known.unfinished}
              recommended={known.recommended ?? []}
              download={download}
              commands={commands}
            />
          )}
          {/* What suits the computer comes first, and nothing may move once it can be clicked. */}
          {isHardwareLoading ? (
            <LoadingState label="Finding out what this computer can run…" />
          ) : (
            <>
              {known.recommended && (
                <RecommendedModels
                  entries={known.recommended}
                  models={known.models ?? []}
                  hardware={known.hardware}
                  download={download}
                />
              )}
              <VisionRuntime status={known.visionRuntime} />
              <RowList label="Options">
                {known.tools && known.tools.tools.length > 0 && <ToolAccess selection={known.tools} />}
                <CustomDownload
                  download={download}
                  showsProgress={uri !== undefined && !listedUris.includes(uri)}
                />
                {/* They may come a second later than the others, which keep their places. */}
                {known.status && <StartupRow status={known.status} />}
                {known.status && <HardwareRow status={known.status} />}
              </RowList>
            </>
          )}
          <p className="text-center text-ink-faint text-xs">
            Models are stored locally and never leave your machine. GGUF format, GPU-accelerated when
            available.
          </p>
        </div>
      )}
    </Screen>
  );
}

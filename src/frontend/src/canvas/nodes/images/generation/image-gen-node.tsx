/*
 * Lets the user describe an image, choose provider and settings, and have it drawn, with the
 * result shown in the same node. Prompt and outcome live in the node's data: `generate` hands the
 * current prompt and settings to `generateImage`, which writes status, image or error there, and
 * `GeneratedImage` renders from it. `useErrand` watches the same work by name, so it can be
 * stopped here, and an image still arrives when this component was not mounted at the start.
 */
import { ImagePlus } from 'lucide-react';
import { ProviderKeyNotice } from '#lib/settings/key-notice.js';
import { StopButton } from '#lib/ui/stop-button.js';
import { useErrand } from '#lib/work/use-errand.js';
import type { GeneratedImage as GeneratedImageAnswer } from '#shared/chat/image-generation.js';
import { textOf } from '#shared/values/unknown-values.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import { NODE_KIND_THEME } from '../../../graph/node-themes.js';
import { InlineSpinner } from '../../kit/inline-spinner.js';
import { NodeButton } from '../../kit/node-button.js';
import { NodeColumn } from '../../kit/node-column.js';
import { NodeShell } from '../../kit/node-shell.js';
import { NodeTextArea } from '../../kit/node-text-area.js';
import { useMcpInputSync } from '../../kit/prompt/use-mcp-input-sync.js';
import { RenamableHeader } from '../../kit/renamable-header.js';
import { useFileStatus } from '../../kit/use-file-status.js';
import { useStoredText } from '../../kit/use-stored-text.js';
import type { CanvasNodeProps } from '../../node-component.js';
import { HoverActions } from '../hover-actions.js';
import {
  generateImage,
  IMAGE_FAILURE,
  IMAGE_PATH,
  nameImage,
  takeImage,
  tellImageFailure,
} from './generate-image.js';
import { GeneratedImage } from './generated-image.js';
import { findGeneratedImage, type ImageGenData } from './image-gen-data.js';
import { ImageSettingsFields } from './image-settings-fields.js';
import { useImageSettings } from './use-image-settings.js';

/** Has a model draw what the user describes. Models that this node leads to see the image. */
export function ImageGenNode({ id, data, selected }: CanvasNodeProps<ImageGenData>) {
  const canvas = useCanvas();
  useFileStatus(id, data);
  // The text area works on `prompt`, and the callback brings its changes into the node's data.
  // Input synced by `useMcpInputSync` goes through the same `setPrompt`, so both ways of changing
  // the text stay in step.
  const [prompt, setPrompt] = useStoredText(textOf(data.prompt), (prompt) =>
    canvas.updateNodeData(id, { prompt }),
  );
  useMcpInputSync(id, setPrompt);
  const [settings, changeSettings] = useImageSettings(id, data);
  // Also of a window that was closed meanwhile.
  const drawing = useErrand<GeneratedImageAnswer>(nameImage(canvas, id), {
    path: IMAGE_PATH,
    failure: IMAGE_FAILURE,
    // `tell` can be called without a failure. The data is then left alone, as an error status with
    // no message would replace a good one.
    tell: (failure) => failure && tellImageFailure(canvas, id, failure),
    // Stores the image through the same function as `generateImage`, so it makes no difference to
    // the node which of the two saw the work end.
    onDone: (image) => takeImage(canvas, id, image),
  });
  // The stored status covers work that `generateImage` has marked in the data, the errand covers
  // work found running by its name. Either one blocks a second request and shows the node as busy.
  const isGenerating = data.status === 'generating' || drawing.isRunning;
  // A prompt of nothing but spaces counts as empty, since it is trimmed before it is sent.
  const canGenerate = prompt.trim() !== '' && !isGenerating;
  // Null until both a path and a project are known. The actions in the header depend on this
  // alone, so they stay within reach while an error or a new generation hides the image below.
  const image = findGeneratedImage(data);

  function generate(): void {
    // The check is needed here as well as on the button, because Ctrl+Enter in the text area calls
    // `generate` directly and the disabled button does not stop it. Nothing waits for the promise:
    // a failed errand is written into the node by `generateImage`.
    if (canGenerate) void canvas.runTurn(() => generateImage(canvas, id, prompt, settings));
  }

  return (
    <NodeShell
      {...{ id, data, selected }}
      look={NODE_KIND_THEME.imageGen}
      minWidth={320}
      minHeight={280}
      isStreaming={isGenerating}
    >
      <NodeColumn>
        <RenamableHeader {...{ id, data }} icon={ImagePlus} title="Image Generation">
          {image && (
            <HoverActions image={{ ...image, fileName: data.fileName, title: data.label, isSvg: false }} />
          )}
        </RenamableHeader>
        <div className="flex min-h-0 flex-auto flex-col gap-2.5 p-3">
          <ImageSettingsFields settings={settings} onChange={changeSettings} />
          <ProviderKeyNotice provider={settings.provider.account} />
          <NodeTextArea
            rows={3}
            takesFocus={false}
            placeholder="Describe the image you want to generate..."
            value={prompt}
            onChange={setPrompt}
            onSubmit={generate}
          />
          <NodeButton look="filled" title="Ctrl+Enter to generate" disabled={!canGenerate} onClick={generate}>
            {isGenerating && <InlineSpinner />}
            {isGenerating ? 'Generating...' : 'Generate Image'}
          </NodeButton>
          <StopButton errand={drawing} className="nodrag" />
          <GeneratedImage data={data} />
        </div>
      </NodeColumn>
    </NodeShell>
  );
}

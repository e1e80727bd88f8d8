import { useState } from 'react';
import { useCanvas } from '../../../controller/canvas-context.js';
import type { ImageGenData } from './image-gen-data.js';
import {
  fitImageSettings,
  type ImageSettings,
  isOpenAiImageModel,
  type OpenAiImageModel,
} from './image-settings.js';

/** How the next image of a node is to be drawn. */
export function useImageSettings(
  nodeId: string,
  data: ImageGenData,
): [ImageSettings, (changed: Partial<ImageSettings>) => void] {
  const canvas = useCanvas();
  // The node tells which model has drawn its image, so it cannot hold the choice for the next one as well.
  const [model, setModel] = useState<OpenAiImageModel>('dall-e-3');
  const [shownModel, setShownModel] = useState<string>();
  if (data.model !== shownModel) {
    setShownModel(data.model);
    if (isOpenAiImageModel(data.model)) setModel(data.model);
  }

  const { provider, size, quality } = data;
  const settings = fitImageSettings({ provider, size, quality }, model);

  function change(changed: Partial<ImageSettings>): void {
    const wanted = { ...settings, ...changed };
    const { provider, model, size, quality } = fitImageSettings(wanted, wanted.model);
    setModel(model);
    canvas.updateNodeData(nodeId, { provider, size, quality });
  }

  return [settings, change];
}

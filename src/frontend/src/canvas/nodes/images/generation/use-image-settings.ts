import { useState } from 'react';
import { useProviderAvailability } from '#lib/settings/use-provider-availability.js';
import { PICTURE_PROVIDERS } from '#shared/models/pictures.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import type { ImageGenData } from './image-gen-data.js';
import {
  findImageProvider,
  fitImageSettings,
  type ImageChoices,
  type ImageSettings,
} from './image-settings.js';

/** How the next image of a node is to be drawn. */
export function useImageSettings(
  nodeId: string,
  data: ImageGenData,
): [ImageSettings, (changed: ImageChoices) => void] {
  const canvas = useCanvas();
  const availability = useProviderAvailability();
  const usable = Object.values(PICTURE_PROVIDERS).find(({ account }) => availability[account]);
  const { id } = findImageProvider(data.provider ?? usable?.id);
  // The node tells which model has drawn its image, so it cannot hold the choice for the next one as well.
  const [models, setModels] = useState<Record<string, string | undefined>>({});
  const [shownModel, setShownModel] = useState<string>();
  if (data.model !== shownModel) {
    setShownModel(data.model);
    setModels({ ...models, [id]: data.model });
  }
  const { size, quality } = data;
  const settings = fitImageSettings({ provider: id, model: models[id], size, quality });

  function change(changed: ImageChoices): void {
    if (changed.model) setModels({ ...models, [id]: changed.model });
    const { provider, size, quality } = fitImageSettings({ ...settings, provider: id, ...changed });
    canvas.updateNodeData(nodeId, { provider: provider.id, size, quality });
  }

  return [settings, change];
}

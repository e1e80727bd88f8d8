import type { PictureType } from '../values/picture-type.js';

/** A provider that can draw for the user, who has a key for it. `/api/image-gen/providers` lists them. */
export type ImageProviderInfo = {
  id: string;
  name: string;
  /** The model that draws unless the request names another one. */
  model: string;
  sizes: readonly string[];
  qualities: readonly string[];
};

/** The answer of `/api/image-gen/generate`. */
export type GeneratedImage = {
  success: true;
  /** The project whose workspace holds the image, or "profile" for the user's own files. */
  projectId: string;
  /** The path of the image within that workspace. */
  filePath: string;
  fullPath: string;
  fileName: string;
  fileSize: number;
  /** Zeros where the image file does not tell its size. */
  dimensions: { width: number; height: number };
  provider: string;
  model: string;
  mimeType: PictureType;
  /** What the user has to know of the image, in words for them. */
  notice?: string;
};

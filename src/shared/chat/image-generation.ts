export type ImageProvider = 'openai' | 'gemini' | 'grok';

/** One of those that `/api/image-gen/providers` lists: the user has a key for it. */
export type ImageProviderInfo = {
  id: ImageProvider;
  name: string;
  /** The default. */
  model: string;
  sizes: string[];
  qualities: string[];
};

/** The answer of `/api/image-gen/generate`. */
export type GeneratedImage = {
  success: true;
  /** The project whose workspace holds the image, or "profile" for the user's own files. */
  projectId: string;
  /** From there on. */
  filePath: string;
  fullPath: string;
  fileName: string;
  fileSize: number;
  /** Zeros when the image does not tell. */
  dimensions: { width: number; height: number };
  provider: ImageProvider;
  model: string;
  mimeType: 'image/png';
};

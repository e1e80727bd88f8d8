/** What `GET /api/media/library` answers, the newest images first. */
export type MediaLibrary = { images: MediaLibraryImage[]; count: number };

/** An image of the user's profile, wherever it lies. */
export type MediaLibraryImage = {
  /** Within the storage of its project. */
  filePath: string;
  /** A project's id, or the name of one of the profile's own folders. */
  projectId: string;
  projectName: string;
  fileName: string;
  type: string;
  /** Without its dot. */
  ext: string;
  /** Bytes. */
  size: number;
  /** In milliseconds since 1970. */
  mtime: number;
};

/**
 * The release of llama.cpp whose server shows pictures to local models. Whoever prepares a release of the application
 * takes these values from that release's own page, all at once. While they are empty, nothing can be downloaded, and the
 * interface says so.
 */
export const LLAMA_MTMD_RELEASE: string = '';

/** By the name of the archive; of its bytes. */
export const RUNTIME_ASSET_INTEGRITY: Readonly<Record<string, { sha256: string; size: number }>> = {};

/** The first publishes the releases, and the others hold their archives. No other host may take part in a download. */
export const RUNTIME_DOWNLOAD_HOSTS: readonly string[] = [];

export type RuntimeRelease = {
  tag: string;
  assets: typeof RUNTIME_ASSET_INTEGRITY;
  hosts: typeof RUNTIME_DOWNLOAD_HOSTS;
};

export const RUNTIME_RELEASE: RuntimeRelease = {
  tag: LLAMA_MTMD_RELEASE,
  assets: RUNTIME_ASSET_INTEGRITY,
  hosts: RUNTIME_DOWNLOAD_HOSTS,
};

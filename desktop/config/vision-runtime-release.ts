/**
 * The release of llama.cpp whose server shows pictures to local models. Whoever chooses another takes all these values from
 * that release's own page, at once.
 */
export const LLAMA_MTMD_RELEASE = 'b12110';

/** By the name of the archive; of its bytes. */
export const RUNTIME_ASSET_INTEGRITY: Readonly<Record<string, { sha256: string; size: number }>> = {
  'llama-b12110-bin-win-vulkan-x64.zip': {
    sha256: '9732a5e48887ca54d0bfe4af4324dc85fd56cd8cda19b52df3542fa6ebe6874f',
    size: 37_661_146,
  },
  'llama-b12110-bin-macos-arm64.tar.gz': {
    sha256: '4f5b8de12e0b9516658ca6a5764c6ffb3d7c659c3dd538556b1413c7b4050662',
    size: 16_650_691,
  },
  'llama-b12110-bin-macos-x64.tar.gz': {
    sha256: 'c8094268b6bf62f4998f0e45656fd9f5e2d4afb6b1cd0044d761db64be1dd47d',
    size: 12_388_601,
  },
  'llama-b12110-bin-ubuntu-vulkan-x64.tar.gz': {
    sha256: 'a5d741940956ec62e8783aee7e5a4c7c761af867d6f027c3277a51e1a3ac59b0',
    size: 35_858_360,
  },
};

/** The first publishes the releases, and the others hold their archives. No other host may take part in a download. */
export const RUNTIME_DOWNLOAD_HOSTS: readonly string[] = [
  'github.com',
  'objects.githubusercontent.com',
  'release-assets.githubusercontent.com',
];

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

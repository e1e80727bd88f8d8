/*
 * Finds, and on request installs, the server program that belongs to this platform. An install
 * runs in a fixed order: look for a program already present, download the archive, check it
 * against the pinned hash and size, unpack it beside the runtime folder, then move it in. Presence
 * is read from the disk each time, so no flag has to be kept in step with it. The only shared
 * state is the running install and the set of callbacks that hear of its progress.
 */
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import type { DebugLog } from '#base/debug-log.js';
import { rename, rm } from '#base/files/rename-and-remove.js';
import { disabledExecutionResult, isV1CapabilityEnabled } from '#desktop/config/v1-execution-policy.js';
import { RUNTIME_RELEASE, type RuntimeRelease } from '#desktop/config/vision-runtime-release.js';
import { ownValue } from '#shared/values/unknown-values.js';
import type {
  RuntimeDownloadProgress,
  RuntimeInstallResult,
  VisionRuntime,
} from '../vision-sidecar-types.js';
import { fetchArchive, type HttpsGet } from './fetch-archive.js';
import { findProgram } from './find-program.js';
import { unpackArchive } from './unpack-archive.js';

export type RuntimeOptions = {
  runtimeDir: string;
  release?: RuntimeRelease;
  platform?: NodeJS.Platform;
  arch?: string;
  get?: HttpsGet;
};

type OnProgress = (progress: RuntimeDownloadProgress) => void;

/** The program `llama-server`, which is downloaded when the user asks for it. */
export function createVisionRuntime(
  debugLog: DebugLog,
  {
    runtimeDir,
    release = RUNTIME_RELEASE,
    platform = process.platform,
    arch = process.arch,
    get,
  }: RuntimeOptions,
): VisionRuntime {
  const program = platform === 'win32' ? 'llama-server.exe' : 'llama-server';
  // With the tag `b1` on Linux this gives `llama-b1-bin-ubuntu-vulkan-x64.tar.gz`. The same string
  // is the key into `release.assets` and the last part of the download address, so it must match
  // both exactly.
  const asset = `llama-${release.tag}-bin-${nameSystem(platform, arch)}`;
  const listeners = new Set<OnProgress>();
  let installing: Promise<RuntimeInstallResult> | null = null;

  const serverBinaryPath = () => findProgram(runtimeDir, program);

  async function downloadRuntime(onProgress: OnProgress = () => {}, signal?: AbortSignal) {
    if (!isV1CapabilityEnabled('visionSidecar')) return disabledExecutionResult('visionSidecar');
    // A caller who joins late hears only the reports that follow.
    listeners.add(onProgress);
    // Two would write the same archive.
    installing ??= install((progress) => {
      for (const report of listeners) report(progress);
    }, signal).finally(() => {
      // Cleared after failure as well as success, so that the next call tries again instead of
      // getting the old rejection.
      installing = null;
    });
    try {
      return await installing;
    } finally {
      listeners.delete(onProgress);
    }
  }

  async function install(report: OnProgress, signal?: AbortSignal): Promise<RuntimeInstallResult> {
    const present = serverBinaryPath();
    if (present) return { installed: true, binary: present, alreadyPresent: true };

    // `nameSystem` names an x64 build for Linux whatever the processor, so others must be turned
    // away before anything is downloaded.
    if (platform === 'linux' && arch !== 'x64') {
      throw new Error('There is no vision runtime for the processor of this computer.');
    }
    const archivePath = join(runtimeDir, `_runtime-download${asset.endsWith('.zip') ? '.zip' : '.tar.gz'}`);
    await mkdir(runtimeDir, { recursive: true });
    await download(archivePath, report, signal);
    report({ phase: 'extract', percent: 100 });
    // Beside the runtime's folder: a crash must not leave half a program where it counts as installed.
    const unpacked = `${runtimeDir}.unpacked`;
    const folder = join(runtimeDir, release.tag);
    try {
      await unpackArchive(archivePath, unpacked);
      // A folder left under the same tag would be in the way of the rename. `force` keeps this
      // quiet when there is none.
      await rm(folder, { recursive: true, force: true });
      // An archive without the program is not moved in, and the search below then finds nothing
      // and throws.
      if (findProgram(unpacked, program)) await rename(unpacked, folder);
    } finally {
      // After a successful rename there is nothing left here to remove; after a failure this
      // clears what was unpacked so far.
      await rm(unpacked, { recursive: true, force: true });
      await rm(archivePath, { force: true });
    }
    // Searched for again, because the program now lies under the runtime folder.
    const binary = serverBinaryPath();
    if (!binary) throw new Error('Runtime extracted but llama-server binary was not found.');
    debugLog('[vision] runtime installed');
    return { installed: true, binary, alreadyPresent: false };
  }

  /** Leaves only an archive that is exactly the one that was published. */
  async function download(target: string, report: OnProgress, signal?: AbortSignal): Promise<void> {
    // An asset without a pinned entry stops here, before any request is made.
    const expected = ownValue(release.assets, asset);
    if (!expected) {
      throw new Error(`No pinned checksum for ${asset}. Refresh RUNTIME_ASSET_INTEGRITY for this release.`);
    }
    const { size: total, sha256 } = expected;
    report({ phase: 'download', percent: 0 });
    try {
      const archive = await fetchArchive({
        url: `https://${release.hosts[0]}/ggml-org/llama.cpp/releases/download/${release.tag}/${asset}`,
        target,
        hosts: release.hosts,
        expectedSize: total,
        // With 50 of 200 bytes received, this reports 25 percent.
        onProgress: (received) =>
          report({ phase: 'download', percent: Math.round((received * 100) / total), received, total }),
        get,
        signal,
      });
      if (archive.sha256 !== sha256) {
        throw new Error(
          `Vision runtime checksum mismatch for ${asset}: got ${archive.sha256}, expected ${sha256}. The download was discarded.`,
        );
      }
      if (archive.received !== total) {
        throw new Error(
          `Vision runtime size mismatch for ${asset}: got ${archive.received}, expected ${total}.`,
        );
      }
    } catch (error) {
      // Covers a broken transfer as well as a mismatch, so `install` never gets to unpack a
      // rejected archive.
      await rm(target, { force: true });
      throw error;
    }
  }

  return {
    serverBinaryPath,
    isInstalled: () => serverBinaryPath() !== null,
    runtimeAssetName: () => asset,
    runtimeInfo() {
      // Looked up once, so that `installed` and `binary` agree. `downloadBytes` is 0 when the
      // release has no entry for this asset.
      const binary = serverBinaryPath();
      return {
        installed: binary !== null,
        executionEnabled: isV1CapabilityEnabled('visionSidecar'),
        downloadBytes: ownValue(release.assets, asset)?.size ?? 0,
        binary,
        release: release.tag,
        asset,
        runtimeDir,
      };
    },
    downloadRuntime,
  };
}

/** The Vulkan builds serve the graphics cards of all makers. */
function nameSystem(platform: NodeJS.Platform, arch: string): string {
  // The processor is not considered here: every Windows computer gets the x64 build.
  if (platform === 'win32') return 'win-vulkan-x64.zip';
  if (platform === 'darwin') return arch === 'arm64' ? 'macos-arm64.tar.gz' : 'macos-x64.tar.gz';
  return 'ubuntu-vulkan-x64.tar.gz';
}

import type { disabledExecutionResult } from '../../config/v1-execution-policy.js';

/**
 * Serves a downloaded model that sees pictures, through an interface like OpenAI's. The server is a process of its own,
 * and its program is downloaded when the user first asks for it.
 */
export type VisionSidecar = {
  isVisionModel(filename: string): boolean;
  resolveModelPaths(filename: string): { modelPath: string; mmprojPath: string } | null;
  /**
   * Unloads the model inside this process, since the graphics memory does not hold both. Ask the execution policy for
   * `visionSidecar` first.
   */
  ensureStarted(options: {
    filename: string;
    modelPath?: string;
    mmprojPath?: string;
    contextSize?: number;
    gpuLayers?: number;
    extraArgs?: string[];
  }): Promise<{ port: number; baseURL: string; reused: boolean }>;
  stop(): Promise<void>;
  isHealthy(): Promise<boolean>;
  baseURL(): string | null;
  getPort(): number | null;
  getActive(): { filename: string; modelPath: string; mmprojPath: string } | null;

  isInstalled(): boolean;
  serverBinaryPath(): string | null;
  runtimeAssetName(): string;
  runtimeInfo(): VisionRuntimeInfo;
  downloadRuntime(
    onProgress?: (progress: RuntimeDownloadProgress) => void,
  ): Promise<{ installed: true; binary: string; alreadyPresent: boolean } | Disabled>;
};

type Disabled = ReturnType<typeof disabledExecutionResult>;

type VisionRuntimeInfo = {
  installed: boolean;
  executionEnabled: boolean;
  binary: string | null;
  release: string;
  asset: string;
  runtimeDir: string | null;
};

type RuntimeDownloadProgress = {
  phase: 'download' | 'extract';
  percent: number;
  /** In bytes, like the total. */
  received?: number;
  total?: number;
};

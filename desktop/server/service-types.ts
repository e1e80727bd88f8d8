import type { ChildProcess } from 'node:child_process';
import type { RequestHandler, Router } from 'express';
import type { DebugLog } from '../../src/backend/base/debug-log.js';
import type { JsonRecord } from '../../src/shared/records.js';
import type { UserMcpServerHandle } from '../utils/mcp-servers/run-server.js';

export type { JobHelpers } from '../utils/jobs/job-helpers.js';
export type { KeystoneIndexUtils as KeystoneIndex } from '../utils/keystones/keystone-index.js';

/**
 * What the server and its routes ask of services that live in features of their own. A feature that exports a
 * fuller type of the same name replaces the one here.
 */

/** The profile's storage folders, both inside the profile. */
export type ResolvedPaths = {
  projectsPath: string;
  memoryPath: string;
  /** An outside folder that the user chose for reading, or the empty text. */
  codebasePath: string;
};

/** The latest injection into a chat and the latest outgoing provider request, for the payload inspector. */
export type PayloadInspection = { memory: unknown; request: unknown; timestamp: number | null };

type ExecuteTool = (name: string, args: JsonRecord, context?: JsonRecord) => Promise<unknown>;

/** Makes an executor of its own for each conversation; the arguments are members of the route context. */
export type CreateGlobalExecuteTool = (
  memoryManager: unknown,
  debugLog: DebugLog,
  projectIndexUtils: unknown,
  resolvedPaths: ResolvedPaths,
) => ExecuteTool;

export type McpServerHandle = Pick<ChildProcess, 'pid' | 'killed'> & {
  kind?: 'in-process';
  kill?: ChildProcess['kill'];
};

export type UserMcpServers = Map<string, UserMcpServerHandle>;

export type LocalModel = { filename: string; name: string; sizeMB: number; isLoaded: boolean };

export type LocalInference = {
  init(): Promise<unknown>;
  listModels(): Promise<LocalModel[]>;
  loadModel(filename: string): Promise<unknown>;
  unloadModel(): Promise<unknown>;
  getStatus(): Promise<JsonRecord>;
  /** Answers null when no model is loaded. */
  simpleGenerate(prompt: string, maxTokens: number): Promise<string | null>;
};

export type OcrService = { terminate(): Promise<unknown> };

export type VisionSidecar = { stop(): Promise<unknown> };

export type MemoryPipeline = {
  injectMemoryContext: RequestHandler;
  observabilityRouter: Router;
  buildContextBundle(...args: never[]): Promise<unknown>;
  saveConversationTurn(turn: ConversationTurn): Promise<void>;
  /** Writes what is pending at once. */
  cleanup(): unknown;
};

export type ConversationTurn = {
  userMessage: unknown;
  assistantMessage: string;
  provider: string;
  model?: string;
  projectId?: string | null;
  currentGraphId?: string | null;
  actor?: string;
};

export type NotebookPage = {
  id: string;
  title?: string;
  breadcrumb?: { domain?: string };
  content?: string;
  createdAt: string;
  updatedAt?: string;
};

export type NotebookManager = { getPage(profileId: string, pageId: string): Promise<NotebookPage | null> };

/** Reads an image inside the storage roots. */
export type ResolveInternalImage = (
  image: { filePath: string; projectId?: string },
  options?: { signal?: AbortSignal },
) => Promise<{ stream: NodeJS.ReadableStream; contentLength: number; contentType: string }>;

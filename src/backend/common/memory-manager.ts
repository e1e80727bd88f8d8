import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { createGraphStore, type GraphDeletionStage } from './graph-store.js';
import { createIngestedDocuments } from './ingested-documents.js';
import { createMemoryEditor, type TagChange } from './memory-editor.js';
import type { StoredEntry } from './memory-entry.js';
import { createMemorySummaries, type ProjectRecord, type SummaryExtra } from './memory-summaries.js';
import { createMemoryWriter, type NewMemory } from './memory-writer.js';
import { defaultMemoryRoot } from './shard-path.js';
import { openStoreCore } from './store-core.js';
import { storeLog } from './store-log.js';
import { runStoreMigrations } from './store-migrations.js';

export type MemoryManagerOptions = {
  baseMemoryPath?: string;
  /** For instances that only read, such as the built-in MCP server's. */
  skipMigrations?: boolean;
};

/** Finds a notebook page, which vector search treats as a memory, by its page id. */
export type NotebookResolver = (pageId: string) => Promise<StoredEntry | null | undefined>;

/** The one gateway to a profile's memory store. Each job has a file of its own; this class only joins them. */
export class MemoryManager {
  readonly baseMemoryPath: string;
  notebookResolver: NotebookResolver | undefined;

  readonly #core;
  readonly #writer;
  readonly #editor;
  readonly #summaries;
  readonly #documents;
  readonly #graphs;

  constructor({ baseMemoryPath = defaultMemoryRoot(), skipMigrations }: MemoryManagerOptions = {}) {
    mkdirSync(baseMemoryPath, { recursive: true });
    this.baseMemoryPath = baseMemoryPath;
    this.#core = openStoreCore(baseMemoryPath);
    this.#writer = createMemoryWriter({ core: this.#core, createRelatedEdges: async () => {} });
    this.#editor = createMemoryEditor({ core: this.#core, removeEmbeddings: async () => 0 });
    this.#summaries = createMemorySummaries({ core: this.#core, addMemory: this.#writer.addMemory });
    this.#documents = createIngestedDocuments({ core: this.#core });
    this.#graphs = createGraphStore({ basePath: this.#core.basePath });
    storeLog.info(`Initialized. Base memory path: ${baseMemoryPath}`);
    storeLog.info(`Flow graphs path: ${join(baseMemoryPath, 'flow', 'graphs')}`);
    if (!skipMigrations) void runStoreMigrations({ core: this.#core, addMemory: this.#writer.addMemory });
  }

  setNotebookResolver(resolver: NotebookResolver) {
    this.notebookResolver = resolver;
  }

  // Records

  async getMemories(): Promise<StoredEntry[]> {
    return [...(await this.#core.read()).memories()];
  }

  async countByType(type: string): Promise<number> {
    return (await this.#core.current()).countByType(type);
  }

  /** For code that writes shards by itself: call it afterwards. */
  invalidateTypeCounts() {
    this.#core.expectChanges();
  }

  addMemory(memory: NewMemory) {
    return this.#writer.addMemory(memory);
  }

  addTag(id: string, tag: string) {
    return this.#editor.addTag(id, tag);
  }

  removeTag(id: string, tag: string) {
    return this.#editor.removeTag(id, tag);
  }

  addTagsBatch(changes: TagChange[]) {
    return this.#editor.addTagsBatch(changes);
  }

  removeTagsBatch(changes: TagChange[]) {
    return this.#editor.removeTagsBatch(changes);
  }

  deleteEntriesBatch(ids: string[]) {
    return this.#editor.deleteEntriesBatch(ids);
  }

  // Summaries and projects

  getIdentitySummary() {
    return this.#summaries.getIdentitySummary();
  }

  updateIdentitySummary(summary: string) {
    return this.#summaries.updateIdentitySummary(summary);
  }

  getConversationSummaries() {
    return this.#summaries.getConversationSummaries();
  }

  updateConversationSummary(title: string, summary: string, extra?: SummaryExtra) {
    return this.#summaries.updateConversationSummary(title, summary, extra);
  }

  getActiveProjects() {
    return this.#summaries.getActiveProjects();
  }

  upsertProject(project: ProjectRecord) {
    return this.#summaries.upsertProject(project);
  }

  getTags(kind?: string) {
    return this.#summaries.getTags(kind);
  }

  // Ingested documents

  listIngestedDocuments(maxCount?: number) {
    return this.#documents.listIngestedDocuments(maxCount);
  }

  getDocumentChunks(sourceName: string, chunkQuery?: string, maxChunks?: number) {
    return this.#documents.getDocumentChunks(sourceName, chunkQuery, maxChunks);
  }

  getSpecificChunkContent(sourceName: string, chunkIndex: number | string) {
    return this.#documents.getSpecificChunkContent(sourceName, chunkIndex);
  }

  // Graphs

  saveGraphDefinition(graphId: string, graph: unknown, isImported?: boolean) {
    return this.#graphs.saveGraphDefinition(graphId, graph, isImported);
  }

  loadGraphDefinition(graphId: string) {
    return this.#graphs.loadGraphDefinition(graphId);
  }

  listGraphDefinitions() {
    return this.#graphs.listGraphDefinitions();
  }

  stageGraphDefinitionDeletion(graphId: string) {
    return this.#graphs.stageGraphDefinitionDeletion(graphId);
  }

  restoreStagedGraphDefinition(stage: GraphDeletionStage) {
    return this.#graphs.restoreStagedGraphDefinition(stage);
  }

  deleteGraphDefinition(graphId: string) {
    return this.#graphs.deleteGraphDefinition(graphId);
  }
}

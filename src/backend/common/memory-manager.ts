import { dirname, join, relative } from 'node:path';
import { makeFolderSync } from '#base/files/make-folder.js';
import {
  createCacheOnlyMiniLmEmbedder,
  type Embedder,
  type EmbeddingProviderFactory,
  embedText,
  getMiniLmEmbedder,
} from './embeddings/profile-embedder.js';
import { createGraphStore, type GraphDeletionStage } from './graphs/graph-store.js';
import { createIngestedDocuments } from './imports/ingested-documents.js';
import { readAudienceFilter } from './privacy/audience.js';
import { type AnsweredTurn, findRepetition } from './privacy/repeated-marks.js';
import { createToldEditor } from './privacy/told-editor.js';
import { createToldGraphs } from './privacy/told-graphs.js';
import { listToldPassages } from './privacy/told-passages.js';
import { createToldCore } from './privacy/told-records.js';
import { createMemoryEditor, type MemoryChange, type TagChange } from './records/memory-editor.js';
import type { MemoryEntry, StoredEntry } from './records/memory-entry.js';
import { createMemorySummaries, type ProjectRecord, type SummaryExtra } from './records/memory-summaries.js';
import { createMemoryWriter, type NewMemory } from './records/memory-writer.js';
import { createRelatedEdges } from './records/related-edges.js';
import { createConversationIndex, createRelationIndex } from './records/search-indexes.js';
import type { SearchOptions } from './search/search-filters.js';
import { createMemorySearch } from './search/search-memories.js';
import { defaultMemoryRoot } from './shards/shard-path.js';
import type { RewriteOptions } from './shards/shard-rewrite.js';
import { openStoreCore } from './store-core.js';
import { storeLog } from './store-log.js';
import { runStoreMigrations } from './upgrades/store-migrations.js';
import { clearVectorFiles } from './vectors/vector-clearing.js';
import { openVectorIndex } from './vectors/vector-index.js';
import { createVectorStore, type ReconcileOptions } from './vectors/vector-store.js';

export type MemoryManagerOptions = {
  baseMemoryPath?: string;
  /** Where the profile's indexes lie, which tell what is private; by default above the memories. */
  profileDir?: string;
  /** Without it, the model in the profile's cache embeds texts. */
  embeddingProviderFactory?: EmbeddingProviderFactory;
  /** For instances that only read, such as the built-in MCP server's. */
  skipMigrations?: boolean;
};

/** Finds a notebook page, which vector search treats as a memory, by its page id. */
type NotebookResolver = (pageId: string) => Promise<StoredEntry | null | undefined>;

/**
 * The one gateway to a profile's memory store. Each job has a file of its own; this class only joins them. Whatever reads
 * gets the told core, so that programs outside find only what they may hear of.
 */
export class MemoryManager {
  readonly baseMemoryPath: string;
  notebookResolver: NotebookResolver | undefined;

  readonly #core;
  readonly #told;
  readonly #links;
  readonly #writer;
  readonly #editor;
  readonly #summaries;
  readonly #documents;
  readonly #graphs;
  readonly #vectorIndex;
  readonly #vectors;
  readonly #search;
  readonly #getEmbedder;

  constructor({
    baseMemoryPath = defaultMemoryRoot(),
    profileDir = dirname(baseMemoryPath),
    embeddingProviderFactory = createCacheOnlyMiniLmEmbedder,
    skipMigrations,
  }: MemoryManagerOptions = {}) {
    makeFolderSync(baseMemoryPath);
    this.baseMemoryPath = baseMemoryPath;
    this.#core = openStoreCore(baseMemoryPath);
    this.#told = createToldCore(this.#core, profileDir);
    this.#getEmbedder = () => getMiniLmEmbedder(baseMemoryPath, embeddingProviderFactory);
    this.#vectorIndex = openVectorIndex(this.#core.basePath);
    const vectors = { index: this.#vectorIndex, getEmbedder: this.#getEmbedder };
    this.#vectors = createVectorStore({ core: this.#core, ...vectors });
    this.#search = createMemorySearch({
      core: this.#told,
      ...vectors,
      resolveNotebookPage: async (pageId) => this.notebookResolver?.(pageId),
    });
    this.#links = createRelatedEdges({ core: this.#core });
    this.#writer = createMemoryWriter({ core: this.#core, linkLater: this.#links.linkLater });
    const editor = createMemoryEditor({
      core: this.#core,
      removeEmbeddings: this.#vectors.removeEmbeddings,
    });
    this.#editor = createToldEditor(editor, this.#told);
    this.#summaries = createMemorySummaries({ core: this.#told, addMemory: this.#writer.addMemory });
    this.#documents = createIngestedDocuments({ core: this.#told });
    this.#graphs = createToldGraphs(createGraphStore({ basePath: this.#core.basePath }), () =>
      readAudienceFilter(baseMemoryPath, profileDir),
    );
    storeLog.info(`Initialized. Base memory path: ${baseMemoryPath}`);
    storeLog.info(`Flow graphs path: ${join(baseMemoryPath, 'flow', 'graphs')}`);
    if (!skipMigrations) void runStoreMigrations({ core: this.#core, addMemory: this.#writer.addMemory });
  }

  /** Resolves once nothing is left to be written: call it before the process ends, or the store's folder goes. */
  close(): Promise<void> {
    return this.#links.finish();
  }

  setNotebookResolver(resolver: NotebookResolver) {
    this.notebookResolver = resolver;
  }

  // Records

  async getMemories(): Promise<StoredEntry[]> {
    return [...(await this.#told.recent()).memories()];
  }

  async getMemory(id: string): Promise<StoredEntry | undefined> {
    return (await this.#told.current()).get(id);
  }

  async countByType(type: string): Promise<number> {
    return (await this.#told.current()).countByType(type);
  }

  /** The files that hold these records, from the store's folder on, with "/" on every system. */
  async listFilesOf(ids: readonly string[]): Promise<string[]> {
    const paths = (await this.#core.read()).shardsWithIds(new Set(ids));
    return paths.map((path) => relative(this.#core.basePath, path).replaceAll('\\', '/'));
  }

  /** For code that writes shards by itself: call it afterwards, with the shard if it is one. */
  invalidateTypeCounts(path?: string) {
    this.#core.expectChanges(path);
  }

  /** Bulk imports call it at the end of each file: what they added outlasts a power cut from then on. */
  flushBulkImport() {
    return this.#core.flush();
  }

  /** Calls back once when a memory file cannot be read. Everything else goes on with the others. */
  onUnreadableFile(listener: (path: string) => void) {
    this.#core.onUnreadable(listener);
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

  /** Answers whether there is a memory of that id. */
  replaceMemory(id: string, change: MemoryChange) {
    return this.#editor.replaceMemory(id, change);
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

  /** What an answer of a model that this request has asked is made from, as far as that may be private. */
  findRepetition(turn: AnsweredTurn) {
    return findRepetition(this.#told, listToldPassages(), turn);
  }

  /** The same, and no copy stays. Answers how many lines were deleted. */
  forgetEntries(ids: string[], options?: RewriteOptions) {
    return this.#editor.forgetEntries(ids, options);
  }

  // Search

  /** Finds memories by their text. */
  search(query: string, { max, type, tags }: Pick<SearchOptions, 'max' | 'type' | 'tags'> = {}) {
    return this.#search.substringSearch(query, { max, type, tags });
  }

  substringSearch(query: string, options?: SearchOptions) {
    return this.#search.substringSearch(query, options);
  }

  vectorSearch(query: string, maxCount?: number) {
    return this.#search.vectorSearch(query, maxCount);
  }

  wordSearch(text: string, options?: SearchOptions) {
    return this.#search.wordSearch(text, options);
  }

  hybridSearch(query: string, options?: SearchOptions) {
    return this.#search.hybridSearch(query, options);
  }

  /** The ids that each memory is linked with. */
  async getRelationshipsMap(): Promise<Pick<ReadonlyMap<string, readonly string[]>, 'get'>> {
    const records = await this.#told.recent();
    const relations = records.indexBy(createRelationIndex).getMap();
    if (!records.isTold) return relations;
    return { get: (id) => relations.get(id)?.filter((other) => records.get(other)) };
  }

  /** All records of a conversation, in the order of the store. */
  async getConversation(conversationId: string): Promise<StoredEntry[]> {
    const records = await this.#told.current();
    const conversation = records.indexBy(createConversationIndex).get(conversationId);
    return records.isTold ? conversation.filter(records.isTold) : conversation;
  }

  // Embeddings

  embedText(text: unknown) {
    return embedText(this.#getEmbedder, text);
  }

  indexMemoryNow(entry: MemoryEntry) {
    return this.#vectors.indexMemoryNow(entry);
  }

  /** Like `indexMemoryNow` with an embedder of the caller's, whose failures it passes on; answers the vectors. */
  embedMemory(entry: MemoryEntry, embed: Embedder) {
    return this.#vectors.embedMemory(entry, async () => embed);
  }

  /** Tells which memories have vectors, as far as the files can be read. */
  async readEmbedded(onUnreadable: (error: unknown) => void) {
    await this.#vectorIndex.read().catch(onUnreadable);
    return this.#vectorIndex.embedded;
  }

  /** Deletes all vectors, to make them anew. */
  clearEmbeddings() {
    return clearVectorFiles(this.#core.basePath);
  }

  removeEmbeddings(ids: readonly string[]) {
    return this.#vectors.removeEmbeddings(ids);
  }

  reconcileEmbeddings(options?: ReconcileOptions) {
    return this.#vectors.reconcileEmbeddings(options);
  }

  /** One vector for each embedded memory. */
  async getVectorIndex() {
    return (await this.#vectorIndex.read()).firstVectors();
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

  readGraphSaveTime(graphId: string) {
    return this.#graphs.readGraphSaveTime(graphId);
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

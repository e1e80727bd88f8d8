import { dirname, join, relative } from 'node:path';
import { makeFolderSync } from '#base/files/make-folder.js';
import { filterInSlices } from '#base/processes/work-slices.js';
import { isLeftVersion } from '#shared/imports/left-version.js';
import { tagValue } from '#shared/memory/tag-value.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import {
  createCacheOnlyMiniLmEmbedder,
  type Embedder,
  type EmbeddingProviderFactory,
  embedText,
  getMiniLmEmbedder,
} from './embeddings/profile-embedder.js';
import { completeExchanges, createExchangeFinder } from './exchanges/exchange-finder.js';
import { createExchangeIndex } from './exchanges/exchange-index.js';
import { createGraphStore, type GraphDeletionStage } from './graphs/graph-store.js';
import { createDeletedImports } from './imports/deleted-imports.js';
import { createIngestedDocuments } from './imports/ingested-documents.js';
import { isOutside, readAudienceFilter } from './privacy/audience.js';
import { createRecentAnswers } from './privacy/recent-answers.js';
import { type AnsweredTurn, findRepetition } from './privacy/repeated-marks.js';
import { createToldEditor } from './privacy/told-editor.js';
import { createToldGraphs } from './privacy/told-graphs.js';
import { createNodeTeller, type NodeWriters } from './privacy/told-nodes.js';
import { listToldPassages } from './privacy/told-passages.js';
import { createToldCore } from './privacy/told-records.js';
import { createDerivedEditor, type Deletion } from './records/derived-memories.js';
import { createMemoryEditor, type MemoryChange, type TagChange } from './records/memory-editor.js';
import { isDeleted, type MemoryEntry, type StoredEntry } from './records/memory-entry.js';
import { createMemorySummaries, type ProjectRecord, type SummaryExtra } from './records/memory-summaries.js';
import { createMemoryWriter, type NewMemory } from './records/memory-writer.js';
import { onceForList } from './records/once-for-list.js';
import { createRelatedEdges } from './records/related-edges.js';
import { createRelationIndex } from './records/search-indexes.js';
import type { SearchOptions } from './search/search-filters.js';
import { createMemorySearch, DEFAULT_MAX } from './search/search-memories.js';
import type { TitleSearchOptions } from './search/title-search.js';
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

/** The turn, its question and its answer. */
const RECORDS_OF_AN_EXCHANGE = 3;
/** By their words, mostly the turn and one of its messages are found. */
const FOUND_BY_WORDS = 2;

type DeletionListener = (deletion: Deletion) => unknown;

/** Finds a notebook page, which vector search treats as a memory, by its page id. */
type NotebookResolver = (pageId: string) => Promise<StoredEntry | null | undefined>;

/**
 * The one gateway to a profile's memory store. Each job has a file of its own; this class only joins them. Whatever
 * reads gets the told core (`privacy/told-records.ts`), so that programs outside find only what they may hear of.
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
  readonly #recentAnswers = createRecentAnswers();
  readonly #leaveOutDeleted = onceForList(leaveOutDeleted);
  readonly #deletionListeners = new Set<DeletionListener>();
  readonly #nodeWriters: NodeWriters = {};
  readonly #nodeTeller;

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
    const { removeEmbeddings } = this.#vectors;
    const migration = { core: this.#core, addMemory: this.#writer.addMemory, removeEmbeddings };
    const arePlaced = skipMigrations ? Promise.resolve() : runStoreMigrations(migration);
    const editor = createDerivedEditor(createMemoryEditor({ core: this.#core, removeEmbeddings }), {
      core: this.#core,
      onDeleted: (deletion) => this.tellDeleted(deletion),
    });
    this.#editor = createToldEditor(editor, this.#told, arePlaced);
    this.#summaries = createMemorySummaries({ core: this.#told, addMemory: this.#writer.addMemory });
    this.#documents = createIngestedDocuments({ core: this.#told });
    this.#nodeTeller = createNodeTeller({
      core: this.#told,
      findMarksOfTurn: (turnId) => this.findMarksOfTurn(turnId),
      writers: this.#nodeWriters,
    });
    this.#graphs = createToldGraphs(
      createGraphStore({ basePath: this.#core.basePath }),
      () => readAudienceFilter(baseMemoryPath, profileDir),
      this.#nodeTeller.tellNodes,
    );
    storeLog.info(`Initialized. Base memory path: ${baseMemoryPath}`);
    storeLog.info(`Flow graphs path: ${join(baseMemoryPath, 'flow', 'graphs')}`);
  }

  /** Resolves once nothing is left to be written: call it before the process ends, or the store's folder goes. */
  close(): Promise<void> {
    return this.#links.finish();
  }

  setNotebookResolver(resolver: NotebookResolver) {
    this.notebookResolver = resolver;
  }

  /** For nodes whose type is named here, programs outside read what this writes while it works for them. */
  setNodeWriters(writers: NodeWriters) {
    Object.assign(this.#nodeWriters, writers);
  }

  // Records

  /**
   * The same list until something changes, by which to keep what was worked out of it. What the user has deleted, or left for
   * another version, is only for who tends the archive, or looks for what is known already.
   */
  async getMemories({ withDeleted = false } = {}): Promise<readonly StoredEntry[]> {
    const memories = (await this.#told.recent()).memories();
    return withDeleted ? memories : this.#leaveOutDeleted(memories);
  }

  async getMemory(id: string): Promise<StoredEntry | undefined> {
    return (await this.#told.current()).get(id);
  }

  async countByType(type: string): Promise<number> {
    return (await this.#told.current()).countByType(type);
  }

  /** The files that hold these records, from the store's folder on, with "/" on every system. */
  async listFilesOf(ids: readonly string[]): Promise<string[]> {
    const paths = (await this.#core.current()).shardsWithIds(new Set(ids));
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

  /** What the user has deleted of earlier imports: an importer leaves it out, by `createDeletedFilter`. */
  readDeletedImports() {
    return createDeletedImports(this.baseMemoryPath).read();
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

  /**
   * Which private things a model's answer repeats that this request has told it: the memory of the answer must be as
   * private.
   */
  findRepetition(turn: AnsweredTurn) {
    const repetition = findRepetition(this.#told, listToldPassages(), turn);
    if (turn.turnId) this.#recentAnswers.note(turn.turnId, repetition);
    return repetition;
  }

  /** The same for texts of models that knew all keystones, and were told them by no request here. */
  async findRepeatedKeystones(turn: Pick<AnsweredTurn, 'question' | 'answer'>): Promise<string[]> {
    const { keptTexts } = await this.#told.readMarks();
    const passages = Array.from(keptTexts, ([text, mark]) => ({ text, marks: [mark] }));
    return (await findRepetition(this.#told, passages, turn)).madeFrom;
  }

  /** The same of an answer that has just come, for whoever writes it down once more. */
  findMarksOfTurn(turnId: string) {
    return this.#recentAnswers.findMarks(turnId);
  }

  /**
   * To be called before everything with one of these tags is looked up and forgotten: whoever is still writing such a memory
   * comes too late then.
   */
  async endTags(...tags: string[]): Promise<void> {
    await this.#writer.endTags(tags);
    const ended = new Set(tags.flatMap((tag) => tagValue([tag], 'conversation:') ?? []));
    if (ended.size > 0) await this.tellDeleted({ conversations: ended, ended });
  }

  /** Whether that was called for this tag, since the application has started. What is new may have got the same one since. */
  async wasEnded(tag: string): Promise<boolean> {
    return this.#writer.wasEnded(tag);
  }

  /**
   * For whoever keeps texts that quote memories or were made from them: is told of all that the user deletes, and the deletion
   * waits until it is done. Answers what ends it.
   */
  onDeleted(listener: DeletionListener): () => void {
    this.#deletionListeners.add(listener);
    return () => this.#deletionListeners.delete(listener);
  }

  /** Also to be called for what is deleted elsewhere than in memory. */
  async tellDeleted(deletion: Deletion): Promise<void> {
    const tasks = [...this.#deletionListeners].map(async (listener) => listener(deletion));
    const failed = (await Promise.allSettled(tasks)).find(({ status }) => status === 'rejected');
    if (failed) await Promise.reject((failed as PromiseRejectedResult).reason);
  }

  /** Deletes these memories with every copy of their lines. Answers how many lines were deleted. */
  forgetEntries(ids: string[], options?: RewriteOptions) {
    return this.#editor.forgetEntries(ids, options);
  }

  // Search. Of an exchange, only one record is found.

  /** Finds memories by their text. */
  search(query: string, { max, type, tags }: Pick<SearchOptions, 'max' | 'type' | 'tags'> = {}) {
    return this.substringSearch(query, { max, type, tags });
  }

  substringSearch(query: string, options?: SearchOptions) {
    return this.#findOnce((wider) => this.#search.substringSearch(query, wider), options);
  }

  vectorSearch(query: string, maxCount?: number) {
    return this.#search.vectorSearch(query, maxCount);
  }

  /** How alike memories are to a text, by their ids. */
  compareMeaning(text: string, ids: readonly string[]) {
    return this.#search.compareMeaning(text, ids);
  }

  wordSearch(text: string, options?: SearchOptions) {
    const search = (wider: SearchOptions) => this.#search.wordSearch(text, wider);
    return this.#findOnce(search, options, [FOUND_BY_WORDS, RECORDS_OF_AN_EXCHANGE]);
  }

  /** Finds conversations by their titles, and answers how each of them began. */
  titleSearch(text: string, options?: TitleSearchOptions) {
    return this.#search.titleSearch(text, options);
  }

  /** All that holds all words of a text, in no order: a search answers only the best of it. */
  async listWithWords(text: string, options?: SearchOptions): Promise<StoredEntry[]> {
    const holding = await this.#search.listWithWords(text, options);
    return (await this.getExchanges()).pickOnce(holding);
  }

  hybridSearch(query: string, options?: SearchOptions) {
    return this.#findOnce((wider) => this.#search.hybridSearch(query, wider), options);
  }

  async #findOnce<Memory extends StoredEntry>(
    search: (options: SearchOptions) => Promise<Memory[]>,
    { max = DEFAULT_MAX, ...options }: SearchOptions = {},
    counts = [RECORDS_OF_AN_EXCHANGE],
  ): Promise<Memory[]> {
    let once: Memory[] = [];
    for (const count of counts) {
      const found = await search({ ...options, max: count * max });
      if (found.length < 2) return found;
      once = await (await this.getExchanges()).pickOnce(found);
      if (once.length >= max || found.length < count * max) break;
    }
    return once.slice(0, Math.max(1, max));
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
    const conversation = records.indexBy(createExchangeIndex).get(conversationId);
    return records.isTold ? conversation.filter(records.isTold) : conversation;
  }

  /** Tells which records are one exchange, for whatever lists, counts or judges memories. */
  async getExchanges() {
    return createExchangeFinder(await this.#told.grouped());
  }

  /** All records of the exchanges that these belong to. */
  async completeExchanges(ids: Iterable<string>) {
    return completeExchanges(await this.#told.current(), ids);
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

  /** Nodes of an open canvas as whoever asks may read them; null where the canvas is not there for them. */
  async tellNodes(graphId: string, nodes: readonly JsonRecord[]): Promise<JsonRecord[] | null> {
    if (!isOutside()) return [...nodes];
    return (await this.#graphs.isThere(graphId)) ? this.#nodeTeller.tellNodes(graphId, nodes) : null;
  }

  /** To be called with the nodes that a model reads: an answer that repeats what is private there is private, too. */
  noteNodes(graphId: string, nodes: readonly JsonRecord[]) {
    return this.#nodeTeller.noteNodes(graphId, nodes);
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

  listRescuedGraphs(stage: GraphDeletionStage) {
    return this.#graphs.listRescuedGraphs(stage);
  }

  eraseRescuedGraphs(names: readonly string[]) {
    return this.#graphs.eraseRescuedGraphs(names);
  }

  deleteGraphDefinition(graphId: string) {
    return this.#graphs.deleteGraphDefinition(graphId);
  }

  wasGraphDeleted(graphId: string) {
    return this.#graphs.wasGraphDeleted(graphId);
  }
}

/** Answers the list itself where nothing in it is deleted, so that what was worked out of it is kept. */
async function leaveOutDeleted(memories: readonly StoredEntry[]): Promise<readonly StoredEntry[]> {
  const kept = await filterInSlices(memories, isInUse, { pauseMs: 0 });
  return kept.length === memories.length ? memories : kept;
}

const isInUse = (entry: StoredEntry) => !isDeleted(entry) && !isLeftVersion(entry);

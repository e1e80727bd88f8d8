import { create } from 'zustand';
import { hashText } from '#shared/texts/hash-text.js';
import { REPLACING } from '#shared/texts/known-base.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { RichTextHandle } from '../ui/rich-text/rich-text.js';
import { showToast } from '../window/toast.js';
import { createDocumentEditor } from './document-editor.js';
import { type DocumentItem, type DocumentKind, keyOf } from './document-kind.js';
import { findChangedFields, mergeFields, pickFields } from './item-fields.js';
import { forgetChanges, type KeptChanges, keepChanges, writeChanges } from './kept-changes.js';
import { loadRewriting, mergeAsWritten } from './merge-as-written.js';
import { hasStatus } from './request-status.js';
import { createTakeBack } from './take-back.js';
import { noteSaving } from './unsaved-documents.js';

export type DocumentState<Item> = {
  /** The document with all that the user has changed, saved or not. */
  item: Item;
  saving: 'saved' | 'pending' | 'failed';
  /** Why the last save has failed. */
  error: string | null;
};

export type TextDocument<Item extends DocumentItem> = ReturnType<typeof createTextDocument<Item>>;

const PAUSE_MS = 1000;
/** How much later a long text is saved: reading and sending a book takes a moment, in which keys have to wait. */
const findDelay = (text: string) => text.length / 300;
/** The server is near: whoever reads “Not saved” is not to wait long once it answers again. */
const LONGEST_RETRY_MS = 10_000;
const NOTE_MS = 8000;

/**
 * A long text that the user has opened, with what they make of it. Each save names the text on which it was based: what
 * others have changed meanwhile is merged, and nothing is replaced that no history holds. The document outlives its editor
 * until the server has everything.
 */
export function createTextDocument<Item extends DocumentItem>(
  kind: DocumentKind<Item>,
  loaded: Item,
  kept: KeptChanges<Item> | null = null,
) {
  const {
    isSavedByHand = false,
    readText,
    withText,
    findChanges = (item, since) => findChangedFields(item, since, kind.fields),
    merge = (answer, changed) => mergeFields(answer, changed, kind.fields),
  } = kind;
  const editor = createDocumentEditor();
  const state = create<DocumentState<Item>>(() => ({
    item: { ...loaded, ...kept?.changes },
    saving: 'saved',
    error: null,
  }));
  /**
   * The document as the server has it, as far as this window knows. What was changed before a crash was changed in an
   * older version, so these fields begin with that.
   */
  let stored = loaded;
  if (kept) for (const field in kept.changes) stored = { ...stored, [field]: kept.since[field] };
  let base = readText(stored);
  /** Set while the text has not grown from the stored one but replaces it: the history is to hold that one. */
  let replacement: object | null = null;
  /** What the last failed save has sent: the server may have it all the same. */
  let unanswered: string | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** Whether somebody has typed since the text was read from the editor. */
  let isEditorAhead = false;
  let failures = 0;
  let rewritings = 0;
  /** The document just before a step has put another text into it, with all that the user has changed until then. */
  let rewritten: Item | null = null;
  let isDropped = false;

  const inTurn = <T>(task: () => Promise<T>) => kind.queue.run(state.getState().item.id, task);

  /** The document with all that was typed until now, also what the editor has not reported yet. */
  function read(): Item {
    const { item } = state.getState();
    const text = editor.read() ?? readText(item);
    isEditorAhead = false;
    if (text === readText(item)) return item;
    const current = withText(item, text);
    state.setState({ item: current });
    return current;
  }

  function hasChanges(item: Item): boolean {
    return readText(item) !== readText(stored) || Object.keys(findChanges(item, stored)).length > 0;
  }

  const isUnsaved = () => !isDropped && hasChanges(read());

  /** Called after each change: keeps on this computer what the server does not have, so that no crash takes it away. */
  function keep(): void {
    const { item, saving } = state.getState();
    const isKept = !isDropped && hasChanges(item);
    if (isKept) keepChanges(keyOf(kind, item.id), describeChanges, findDelay(readText(item)));
    else forgetChanges(keyOf(kind, item.id));
    const isPending = isKept || (isEditorAhead && !isDropped);
    if (saving !== 'failed' || !isKept) state.setState({ saving: isPending ? 'pending' : 'saved' });
  }

  function describeChanges(): KeptChanges<Item> {
    const { item } = state.getState();
    const isTyped = readText(item) !== readText(stored);
    const fields = findChangedFields(item, stored, kind.fields);
    return {
      changes: isTyped ? withText(fields as Item, readText(item)) : fields,
      // All fields and not only the changed ones: enough for a new document, should somebody delete this one.
      since: withText(pickFields(stored, kind.fields) as Item, readText(stored)),
    };
  }

  /**
   * Shows at once what the user has changed, and saves it a moment later. A new text must be made from that of
   * `read()`, or it would lose what was typed last.
   */
  function edit(changes: Partial<Item>): void {
    if (isDropped) return;
    const { item } = state.getState();
    const edited = { ...item, ...changes };
    if (readText(edited) !== readText(item)) editor.show(readText(edited), { isUndoable: true });
    state.setState({ item: edited });
    keep();
    if (!isSavedByHand) saveSoon(PAUSE_MS);
  }

  /** Takes what the editor reports after a pause in typing, and before it closes. */
  function noteTyping(written: string): unknown {
    if (isDropped) return;
    isEditorAhead = false;
    state.setState(({ item }) => ({ item: withText(item, editor.toText(written)) }));
    keep();
    return hasChanges(state.getState().item) ? saveOnce() : undefined;
  }

  /**
   * Puts another text in the place of this one, as the user has asked: undoing takes it back, and the one before goes into
   * the history with all that was typed. False where that could not be saved first: then nothing is replaced.
   */
  async function replace(write: (item: Item) => Item): Promise<boolean> {
    if (!(await save())) return false;
    const before = read();
    await put(write(before));
    if (!isDropped) takeBack.offer(before);
    return true;
  }

  async function put(changed: Item): Promise<void> {
    if (readText(changed) !== readText(read())) replacement = {};
    edit(changed);
    await save();
  }

  function saveSoon(delayMs: number): void {
    clearTimeout(timer);
    timer = setTimeout(saveOnce, delayMs);
  }

  /** For a text in which somebody types: what has come meanwhile is sent after a pause. */
  const saveOnce = () => save({ isRepeated: false });

  /** Resolves to whether the server has everything now. After a failure it tries again by itself. */
  function save({ isRepeated = true } = {}): Promise<boolean> {
    clearTimeout(timer);
    timer = undefined;
    return inTurn(async () => {
      try {
        if (isUnsaved()) await send();
        // What was put together with the words of others goes at once, too.
        while (isRepeated ? isUnsaved() : !isDropped && hasChanges(state.getState().item)) await send();
        failures = 0;
        state.setState({ saving: 'saved', error: null });
        keep();
        return !isEditorAhead;
      } catch (error) {
        console.error(`Failed to save ${keyOf(kind, loaded.id)}:`, error);
        // Before the user hears of it: by then it is safe on this computer.
        writeChanges(keyOf(kind, state.getState().item.id));
        state.setState({ saving: 'failed', error: errorMessage(error) });
        if (!isSavedByHand) saveSoon(Math.min(LONGEST_RETRY_MS, 2000 * 2 ** failures++));
        return false;
      }
    });
  }

  async function send(): Promise<void> {
    keep();
    const { item: sent } = state.getState();
    const text = readText(sent);
    const sentReplacement = replacement;
    const isTyped = text !== readText(stored);
    try {
      const change = isTyped ? { text, base: sentReplacement ? REPLACING + base : base } : undefined;
      const answer = await kind.save(sent, stored, change).catch((error) => {
        if (hasStatus(error, 404) && kind.createAnew) return kind.createAnew(sent);
        throw error;
      });
      if (replacement === sentReplacement) replacement = null;
      if (answer.id !== sent.id) forgetChanges(keyOf(kind, sent.id));
      await take(answer, sent);
    } catch (error) {
      if (!hasStatus(error, 409)) {
        unanswered = text;
        throw error;
      }
      await take(await kind.load(sent.id), stored);
    }
  }

  /** Takes over what the server has. What the user has changed since `since` stays in it. */
  async function take(answer: Item, since: Item): Promise<void> {
    const theirs = readText(answer);
    const isNews = ![readText(stored), readText(since), unanswered].includes(theirs);
    const rewrite = isNews && (await loadRewriting(kind.format));
    const item = rewrite ? read() : state.getState().item;
    const mine = readText(item);
    const text = rewrite ? mergeNews(mine, theirs, rewrite) : mine;
    stored = answer;
    unanswered = null;
    noteBase(theirs);
    if (text !== mine) {
      if (rewritings > 0) rewritten ??= item;
      editor.show(text, { isUndoable: rewritings > 0 });
    }
    state.setState({ item: withText(merge(answer, { item, since }), text) });
    keep();
  }

  function mergeNews(mine: string, theirs: string, rewrite: (text: string) => string): string {
    const texts = { base: readText(stored), mine, theirs };
    const { text, isWhole } = mergeAsWritten(texts, { format: kind.format, rewrite });
    if (!isWhole) {
      replacement = {};
      const note = 'the same words were changed elsewhere. That version is in the history.';
      showToast(`In “${document.title()}”, ${note}`, NOTE_MS, 'info');
    }
    return text;
  }

  function noteBase(text: string): void {
    base = text;
    // The hash takes the place of the text: browsers send only short requests from a window that closes.
    void hashText(text).then((hash) => {
      if (base === text) base = hash;
    });
  }

  const takeBack = createTakeBack(kind, { state, read, put, save });

  const document = {
    /** Tells this opening of a document from earlier ones of the same document. */
    key: crypto.randomUUID(),
    kind,
    state,
    editor,
    attach(handle: RichTextHandle | null): void {
      editor.attach(handle, readText(state.getState().item));
      // Once the editor has closed, nobody would know which text the offer brings back.
      if (!handle) takeBack.end();
      // The editor reports what was typed only a moment later, and until then the text must not count as saved.
      handle?.editor.on('update', () => {
        isEditorAhead = true;
        if (state.getState().saving === 'saved') state.setState({ saving: 'pending' });
        if (!isSavedByHand && !isDropped)
          timer ??= setTimeout(saveOnce, PAUSE_MS + findDelay(readText(state.getState().item)));
      });
    },
    id: () => state.getState().item.id,
    title: () => kind.titleOf(state.getState().item),
    read,
    readStored: () => stored,
    isUnsaved,
    edit,
    noteTyping,
    replace,
    save,
    /** Takes over a document as a step on the server has left it. A save may have answered with a newer one meanwhile. */
    adopt: (answer: Item) =>
      inTurn(async () => {
        const isOvertaken = (answer.updatedAt ?? '') < (stored.updatedAt ?? '');
        await take(isOvertaken ? await kind.load(answer.id) : answer, stored);
      }),
    /**
     * Runs a step by which the user has the text written anew. Undoing takes the new text back, also where this window
     * hears of the change before the step has answered.
     */
    async rewrite<T>(step: () => Promise<T>): Promise<T> {
      rewritings++;
      try {
        return await step();
      } finally {
        rewritings--;
        if (rewritten && !isDropped) takeBack.offer(rewritten);
        rewritten = null;
      }
    },
    /** Loads what others have changed in the document meanwhile. */
    catchUp: () =>
      inTurn(async () => {
        if (isDropped) return;
        await take(await kind.load(state.getState().item.id), stored);
        // The server answers again, so what could not be saved is sent at once.
        if (!isSavedByHand && state.getState().saving === 'failed') saveSoon(0);
      }),
    /** Changes what the user sees and what is stored alike, as when a folder around it has got another name. */
    adjust(change: (item: Item) => Item): void {
      stored = change(stored);
      state.setState(({ item }) => ({ item: change(item) }));
      keep();
    },
    /** The user has deleted it, and what was not saved goes with it. */
    drop(): void {
      isDropped = true;
      clearTimeout(timer);
      keep();
    },
  };
  if (!isSavedByHand) state.subscribe(({ saving }) => noteSaving(document, saving));
  if (kept) keep();
  if (kept && !isSavedByHand) saveSoon(0);
  return document;
}

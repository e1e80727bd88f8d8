import { useEffect, useEffectEvent, useState } from 'react';
import { createStore } from 'zustand';
import {
  findKeptChanges,
  forgetChanges,
  type KeptChanges,
  keepChanges,
  listLeftNames,
} from '../documents/kept-changes.js';
import { holdPageBack } from '../server/last-work.js';

/** What the user has entered in a form and not saved, with what stood in its place before. */
export type BegunForm = KeptChanges<Record<string, unknown>> & {
  /** The address of the answer that lists what the form belongs to. */
  listedIn?: string;
  /** It has vanished while the user was writing, see `lost-forms.ts`. */
  isLost?: boolean;
};

/**
 * What was begun in each form, by its name. It outlives the form's component: somebody who looks at another screen is
 * not done with it.
 */
const begunForms = createStore<Record<string, BegunForm | undefined>>(() => ({}));

const KIND = 'form:';

/** Names of forms whose secrets lie in this window's memory alone. */
const withSecrets = new Set<string>();
if (globalThis.window) holdPageBack(() => withSecrets.size > 0);

export function useBegunForm(name: string): BegunForm | undefined {
  useEffect(() => void adoptForms(), []);
  return useForms((forms) => forms[name]);
}

/**
 * The store's own hook would draw each change by itself, before the component's other states follow: a field for the next answer
 * would appear while it is still disabled, and not get the keyboard.
 */
function useForms<Value>(select: (forms: Record<string, BegunForm | undefined>) => Value): Value {
  const value = select(begunForms.getState());
  const [, redraw] = useState({});
  const look = useEffectEvent(() => {
    if (select(begunForms.getState()) !== value) redraw({});
  });
  useEffect(() => {
    look();
    return begunForms.subscribe(() => look());
  }, []);
  return value;
}

export function useIsBegun(name: string): boolean {
  return useBegunForm(name) !== undefined;
}

/** Those of the names whose forms are begun. */
export function useBegunAmong(names: readonly string[]): string[] {
  const begun = useForms((forms) => JSON.stringify(names.filter((name) => forms[name])));
  return JSON.parse(begun);
}

type EditorOptions = {
  /** The name of the form in the editor. */
  name: string;
  /** The user has opened the editor. */
  isAsked: boolean;
  onClose: () => void;
};

/**
 * Tells whether an editor is open that takes the place of the text it changes. It opens by itself where something in it
 * was not saved.
 */
export function useEditor({ name, isAsked, onClose }: EditorOptions) {
  const isBegun = useIsBegun(name);
  // An editor that has opened by itself stays open, also while the text in it happens to be the stored one.
  const [isResumed, setIsResumed] = useState(false);
  if (isBegun && !isAsked && !isResumed) setIsResumed(true);
  const close = () => {
    setIsResumed(false);
    onClose();
  };
  return { isOpen: isAsked || isResumed, close };
}

/** The name of a form that has vanished with what the user was writing in it. */
export function useLostForm(): string | undefined {
  return useForms((forms) => Object.keys(forms).find((name) => forms[name]?.isLost));
}

export function readBegunForm(name: string): BegunForm | undefined {
  return begunForms.getState()[name];
}

/**
 * Keeps what was entered, also through a crash. Secret fields stay in memory alone: the disk is open to all programs of
 * the user.
 */
export function keepForm(name: string, form: BegunForm, secrets: readonly string[] = []): void {
  const fields = Object.keys(form.changes);
  const open = fields.filter((field) => !secrets.includes(field));
  begunForms.setState({ [name]: fields.length > 0 ? form : undefined });
  if (open.length === 0) forgetChanges(KIND + name);
  else {
    const kept = { ...form, changes: pick(form.changes, open), since: pick(form.since, open) };
    keepChanges(KIND + name, () => kept);
  }
  if (open.length < fields.length) withSecrets.add(name);
  else withSecrets.delete(name);
}

/** Marks whether a form has vanished. One with secrets never counts as such: they are shown nowhere else. */
export function markLost(name: string, isLost: boolean): void {
  const form = readBegunForm(name);
  if (form && Boolean(form.isLost) !== isLost && !withSecrets.has(name)) keepForm(name, { ...form, isLost });
}

/** Calls the listener with each form that was begun, also by a window that is gone. */
export function followBegunForms(onBegun: (name: string) => void): void {
  begunForms.subscribe((forms, before) => {
    for (const name of Object.keys(forms)) if (forms[name] && !before[name]) onBegun(name);
  });
}

export function listBegunForms(): string[] {
  const forms = begunForms.getState();
  return Object.keys(forms).filter((name) => forms[name]);
}

/** Forgets what was begun in this form and in the smaller ones that belong to it. */
export function forgetForm(name: string): void {
  const within = Object.keys(begunForms.getState()).filter((other) => isWithin(other, name));
  for (const each of [name, ...within]) keepForm(each, { changes: {}, since: {} });
}

/** Whether something was entered in a smaller form that belongs to this one, such as "voyage/harbour" to "voyage". */
export function useIsBegunWithin(name: string): boolean {
  return useForms((forms) => Object.keys(forms).some((other) => forms[other] && isWithin(other, name)));
}

function isWithin(other: string, name: string): boolean {
  return other.startsWith(`${name}/`);
}

export function pick(values: object, fields: readonly string[]): Record<string, unknown> {
  return Object.fromEntries(Object.entries(values).filter(([field]) => fields.includes(field)));
}

let adoption: Promise<void> | null = null;

/** Brings in what windows that are gone have left, whether they were closed, loaded anew or killed. */
function adoptForms(): Promise<void> {
  adoption ??= adoptAll()
    .catch((error) => console.error('Failed to look for begun forms:', error))
    .finally(() => {
      adoption = null;
    });
  return adoption;
}

async function adoptAll(): Promise<void> {
  for (const keptName of await listLeftNames(KIND)) {
    const name = keptName.slice(KIND.length);
    if (readBegunForm(name)) continue;
    const found = await findKeptChanges<Record<string, unknown>>(keptName);
    // The user may have begun to write in this form meanwhile. What was left then waits for the next time.
    if (!found || readBegunForm(name)) continue;
    found.take();
    keepForm(name, found.kept);
  }
}

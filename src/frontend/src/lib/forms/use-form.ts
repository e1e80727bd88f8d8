import { useState } from 'react';
import {
  type BegunForm,
  forgetForm,
  keepForm,
  pick,
  readBegunForm,
  useBegunForm,
  useIsBegunWithin,
} from './begun-forms.js';
import { confirmDiscard } from './confirm-discard.js';
import { confirmReplacing } from './confirm-replacing.js';
import { findListing, useShownForm } from './lost-forms.js';
import { isSame, mergeValues } from './merge-values.js';

export type Form<Values extends object> = ReturnType<typeof useForm<Values>>;

type FormOptions<Values> = {
  /**
   * Tells the form from all others, such as "to-do/abc". What was entered under a name is there again when a form of
   * that name opens. A form that begins with the name of another, as "voyage/harbour" does with "voyage", is given up
   * together with that one.
   */
  name: string;
  /** What is saved now, also by others; for something new, what its form begins with. */
  stored: Values;
  /** Fields that never leave the window's memory before they are saved. */
  secrets?: readonly (keyof Values & string)[];
  /**
   * For fields that hold the ids of chosen things: which things there are, once that is known. What was deleted since it was
   * chosen is chosen no longer.
   */
  choices?: Choices<Values>;
};

type Choices<Values> = { [Field in keyof Values]?: readonly { id: string }[] | null };

/** The question before the form closes without saving: whether it is asked, and what it says. */
export type Leaving = { isAsked?: boolean; message?: string };

/**
 * Whatever the user enters before they save it. It stays until then, or until they give it up: through a change of the tab, a
 * look at another screen, a failed save and the end of the window.
 */
export function useForm<Values extends object>({ name, stored, secrets, choices }: FormOptions<Values>) {
  useShownForm(name);
  const begun = useBegunForm(name);
  const { values, changes, replaced, lacksChosen } = readForm(stored, begun, choices);
  const [isTouched, setIsTouched] = useState(false);
  const isBegunWithin = useIsBegunWithin(name);
  const isChanged = Object.keys(changes).length > 0 || isBegunWithin;
  const forget = () => forgetForm(name);

  /** Enters new values, or those that a function makes of the present ones. */
  function change(update: Partial<Values> | ((values: Values) => Partial<Values>)): void {
    const known = readBegunForm(name);
    const now = readForm(stored, known, choices);
    const entered = Object.entries(typeof update === 'function' ? update(now.values) : update);
    const next: BegunForm = {
      changes: { ...known?.changes },
      since: { ...known?.since },
      listedIn: known ? known.listedIn : findListing(name),
    };
    for (const [field, value] of entered) {
      const theirs = stored[field as keyof Values];
      next.changes[field] = value;
      // Where others have written in the same place, `since` stays as it was: the user is still to be asked whether
      // theirs may be replaced.
      if (!now.replaced[field]) next.since[field] = theirs;
      if (isSame(value, theirs)) delete next.changes[field];
    }
    keepForm(name, next, secrets);
    setIsTouched(true);
  }

  /**
   * Hands over only what was changed, so that nothing is undone that others have saved meanwhile. Where `send` rejects, it does
   * so, too, and everything stays as it was entered. The same goes for one that gives false, as it has told the reason itself.
   */
  async function save(send: (changes: Partial<Values>, values: Values) => Promise<unknown>): Promise<void> {
    await confirmReplacing(Object.values(replaced).flat());
    if ((await send(changes, values)) === false) throw new DOMException('It was not saved', 'AbortError');
    settle();
  }

  /** Called once the values of this moment are saved. What was typed after them stays, as not yet saved. */
  function settle(): void {
    const now = readBegunForm(name)?.changes ?? {};
    const later = Object.keys(now).filter((field) => !isSame(now[field], begun?.changes[field]));
    keepForm(name, { changes: pick(now, later), since: pick(values, later) }, secrets);
  }

  return {
    values,
    /** What differs from what is stored. */
    changes,
    isChanged,
    /** The changes were entered before this form was opened, and the user may not remember them. */
    isResumed: isChanged && !isTouched,
    /** Something was deleted after it had been chosen here. */
    lacksChosen,
    change,
    save,
    settle,
    forget,
    /** Closes the form without saving it, after asking where something that was entered would be lost. */
    leave(
      close: () => void,
      { isAsked = isChanged, message = 'It has not been saved.' }: Leaving = {},
    ): void {
      const giveUp = () => {
        forget();
        close();
      };
      void confirmDiscard(isAsked, giveUp, message);
    },
  };
}

/** As `useState` for a text, but what is typed outlives the component. */
export function useKeptText(name: string) {
  const { values, change } = useForm({ name, stored: { text: '' } });
  const setText = (next: string | ((text: string) => string)) =>
    change(({ text }) => ({ text: typeof next === 'function' ? next(text) : next }));
  return [values.text, setText] as const;
}

/** Begins such a text from outside, for a field that is still to open. */
export function keepText(name: string, text: string): void {
  keepForm(name, { changes: text ? { text } : {}, since: { text: '' } });
}

function readForm<Values extends object>(stored: Values, begun?: BegunForm, choices: Choices<Values> = {}) {
  const changes: Record<string, unknown> = {};
  const replaced: Record<string, string[]> = {};
  const values = { ...stored } as Record<string, unknown>;
  let lacksChosen = false;
  for (const [field, entered] of Object.entries(begun?.changes ?? {})) {
    const theirs = values[field];
    const things = choices[field as keyof Values];
    const mine = things ? keepThere(entered, things) : entered;
    lacksChosen ||= !isSame(mine, entered);
    const merged = mergeValues({ since: begun!.since[field], mine, theirs });
    values[field] = merged.value;
    if (!isSame(merged.value, theirs)) changes[field] = merged.value;
    if (merged.replaced.length > 0) replaced[field] = merged.replaced;
  }
  // What was entered came through `change`, so every value is of the same type as the stored one.
  return { values: values as Values, changes: changes as Partial<Values>, replaced, lacksChosen };
}

function keepThere(chosen: unknown, things: readonly { id: string }[]): unknown {
  const isThere = (id: unknown) => things.some((thing) => thing.id === id);
  if (Array.isArray(chosen)) return chosen.filter(isThere);
  return isThere(chosen) ? chosen : '';
}

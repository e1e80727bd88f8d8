import { create } from 'zustand';

export type Question = {
  title: string;
  /** Explains the question. Its line breaks are shown. */
  message?: string;
  /** What the user agrees to, as a verb. */
  confirmLabel?: string;
  cancelLabel?: string;
  /** For what cannot be undone: the button is red, and the Enter key alone does not press it. */
  isDestructive?: boolean;
  /** A box beside the buttons, for what the yes may mean beyond the question. */
  addition?: string;
  /** Done before the answer comes, while the dialog shows that it works. If it fails, the question stays open. */
  work?: (hasAddition: boolean) => Promise<unknown>;
  /** Only the buttons of the question can answer it: Escape and a press outside do not. */
  mustAnswer?: boolean;
  /** The question comes while the user does something else: no key that they are just pressing answers it. */
  comesUnasked?: boolean;
};

export type OpenQuestion = Question & { id: string; answer: (isConfirmed: boolean) => void };

export const useOpenQuestion = create<{ question: OpenQuestion | null }>(() => ({ question: null }));

/** Asks before something is done: `if (await confirm({ title: 'Delete this page?' })) …` */
export function confirm(question: Question): Promise<boolean> {
  return new Promise((resolve) => {
    // A newer question replaces the one that is open, which then counts as declined.
    useOpenQuestion.getState().question?.answer(false);
    const answer = (isConfirmed: boolean) => {
      // Closed first, because the answer may lead to the next question.
      useOpenQuestion.setState({ question: null });
      resolve(isConfirmed);
    };
    useOpenQuestion.setState({ question: { ...question, id: crypto.randomUUID(), answer } });
  });
}

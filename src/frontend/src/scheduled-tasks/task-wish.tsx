/*
 * Lets the user describe a scheduled task in plain words and hands that text to Lumora. The hook
 * owns the form and derives the trimmed wish and the request from it, while the field component
 * only draws and edits the form it is given. The caller of the hook decides when to send, as the
 * empty state at the end does with its button.
 */
import { useForm } from '#lib/forms/use-form.js';
import { Button } from '#lib/ui/button.js';
import { TextArea } from '#lib/ui/field.js';
import { askLumora, talkToLumora } from '../lumora/chat/ask-lumora.js';

/**
 * The first entry doubles as the placeholder, and each text is its own React key, so no two may be
 * alike.
 */
const EXAMPLES = [
  'Every Friday at six, write down what I have finished this week.',
  'Each morning, pick one old idea of mine and tell me how to begin.',
  'On the first of the month, list the projects that have gone quiet.',
];

/** What the user wants to happen, in their own words. It stays until Lumora has it. */
export function useTaskWish() {
  const form = useForm({ name: 'wanted-task', stored: { wish: '' } });
  // Trimmed so that blanks alone count as no wish: three spaces become an empty text, and the
  // button then calls talkToLumora instead of saving.
  const wish = form.values.wish.trim();
  return {
    form,
    wish,
    // Does not check for an empty wish; the caller has to do that first.
    ask: async () => askLumora(`Write a scheduled task for me: ${wish}`),
  };
}

/**
 * Choosing an example replaces whatever was typed.
 */
export function TaskWishField({ form }: Pick<ReturnType<typeof useTaskWish>, 'form'>) {
  return (
    <div className="flex flex-col gap-3">
      <TextArea
        label="What should happen, and when?"
        placeholder={EXAMPLES[0]}
        rows={3}
        autoFocus
        value={form.values.wish}
        onChange={({ target }) => form.change({ wish: target.value })}
      />
      <ul aria-label="Examples" className="flex flex-col items-start gap-1 text-sm">
        {EXAMPLES.map((example) => (
          <li key={example}>
            <button
              type="button"
              className="text-left text-ink-faint underline decoration-line-strong underline-offset-4 hover:text-ink"
              onClick={() => form.change({ wish: example })}
            >
              {example}
            </button>
          </li>
        ))}
      </ul>
    </div>
  );
}

/** Stands in place of the list until there is a task. */
export function FirstTask() {
  const { form, wish, ask } = useTaskWish();
  return (
    <section aria-labelledby="no-tasks" className="flex max-w-2xl flex-col gap-4">
      <div>
        <h2 id="no-tasks" className="font-semibold text-base">
          No scheduled tasks yet.
        </h2>
        <p className="mt-1 text-ink-soft">
          The easiest way to make one: ask Lumora. Open the chat on this page and describe what you want in
          plain language — Lumora writes the code and the schedule for you.
        </p>
      </div>
      <TaskWishField form={form} />
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
        <Button look="primary" size="large" onClick={() => (wish ? form.save(ask) : talkToLumora())}>
          Ask Lumora to build one
        </Button>
        <p className="text-ink-faint text-sm">Or click "New Task" to write a recurring script yourself.</p>
      </div>
    </section>
  );
}

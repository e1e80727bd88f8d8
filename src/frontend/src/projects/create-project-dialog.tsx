import { type FormEvent, type RefObject, useEffect, useRef, useState } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Dialog } from '#lib/ui/dialog.js';
import { TextField } from '#lib/ui/field.js';
import { Select } from '#lib/ui/select.js';
import { getDesktopBridge } from '#lib/window/desktop-bridge.js';
import type { ProjectCategory } from '#shared/projects/projects.js';

type CreateProjectModalProps = {
  isOpen: boolean;
  /** Chosen until the user chooses another. */
  firstCategoryId?: string;
  onClose: () => void;
  /** Gives whether there is such a project now. */
  onConfirm: (name: string, categoryId?: string) => Promise<boolean>;
};

type Wish = { name: string; categoryId?: string };

const NO_WISH: Wish = { name: '' };

/** Makes way while the project is created, and comes back with the name if that was refused. */
export function CreateProjectModal({
  isOpen,
  firstCategoryId = '',
  onClose,
  onConfirm,
}: CreateProjectModalProps) {
  const [changes, setChanges] = useState(NO_WISH);
  const wish = { categoryId: firstCategoryId, ...changes };
  const [isCreating, setIsCreating] = useState(false);
  if (!isOpen || isCreating) return null;

  const close = () => {
    setChanges(NO_WISH);
    onClose();
  };
  const create = async () => {
    setIsCreating(true);
    const isCreated = await onConfirm(wish.name.trim(), wish.categoryId || undefined);
    setIsCreating(false);
    if (isCreated) close();
  };
  return <CreateProjectForm wish={wish} onChange={setChanges} onSubmit={create} onClose={close} />;
}

type CreateProjectFormProps = {
  wish: Required<Wish>;
  onChange: (wish: Wish) => void;
  onSubmit: () => void;
  onClose: () => void;
};

function CreateProjectForm({ wish, onChange, onSubmit, onClose }: CreateProjectFormProps) {
  const { name, categoryId } = wish;
  const { data } = useAnswer<ProjectCategory[]>('/api/projects/categories');
  const categories = Array.isArray(data) ? data : [];
  const form = useRef<HTMLFormElement>(null);
  useFirstFieldFocus(form);
  useKeptFocus(form);

  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (name.trim()) onSubmit();
  };

  return (
    <Dialog
      isOpen
      width="small"
      title="Create New Project"
      onClose={onClose}
      footer={
        <>
          <Button onClick={onClose}>Cancel</Button>
          <Button look="primary" type="submit" form="create-project" disabled={!name.trim()}>
            Create
          </Button>
        </>
      }
    >
      <form id="create-project" ref={form} onSubmit={submit} className="flex flex-col gap-4 py-1">
        <TextField
          label="Name"
          isLabelHidden
          placeholder="Enter project name..."
          value={name}
          onChange={(event) => onChange({ ...wish, name: event.target.value })}
        />
        <Select
          label="Category (optional)"
          value={categoryId}
          onChange={(chosen) => onChange({ ...wish, categoryId: chosen })}
          disabled={categories.length === 0}
          options={[
            { value: '', label: '— None —' },
            ...categories.map(({ id, name }) => ({ value: id, label: name })),
          ]}
        />
      </form>
    </Dialog>
  );
}

/** Desktop windows can lose keyboard focus to the shell while a dialog opens, so one call to focus is not enough. */
function useFirstFieldFocus(form: RefObject<HTMLFormElement | null>): void {
  useEffect(() => {
    let triesLeft = 12;
    let frame = requestAnimationFrame(tryFocus);
    function tryFocus() {
      const field = form.current?.querySelector('input');
      if (triesLeft === 12) void getDesktopBridge()?.forceWindowFocus?.();
      field?.focus();
      triesLeft -= 1;
      const hasFocus = field === document.activeElement && document.hasFocus();
      if (!hasFocus && triesLeft > 0) frame = requestAnimationFrame(tryFocus);
    }
    return () => cancelAnimationFrame(frame);
  }, [form]);
}

/** A press beside the controls, anywhere in the dialog, must not take the keyboard away from the name. */
function useKeptFocus(form: RefObject<HTMLFormElement | null>): void {
  useEffect(() => {
    const dialog = form.current?.closest<HTMLElement>('[role="dialog"]');
    const keepFocus = (event: MouseEvent) => {
      if (event.target instanceof Element && event.target.closest('input, button')) return;
      event.preventDefault();
      form.current?.querySelector('input')?.focus();
    };
    dialog?.addEventListener('mousedown', keepFocus);
    return () => dialog?.removeEventListener('mousedown', keepFocus);
  }, [form]);
}

import { Trash2 } from 'lucide-react';
import { IconButton } from '#lib/ui/button.js';
import { SubjectItem, SubjectName } from '#lib/ui/subject.js';
import type { TemplateEntry } from '#shared/projects/templates.js';

type TemplateRowProps = {
  template: TemplateEntry;
  disabled: boolean;
  onLoad: () => void;
  onDelete: () => void;
};

export function TemplateRow({ template, disabled, onLoad, onDelete }: TemplateRowProps) {
  const { name, description, nodeCount, edgeCount } = template;
  return (
    <SubjectItem className="group/row flex items-center gap-1 rounded-md hover:bg-raised">
      <button
        type="button"
        disabled={disabled}
        onClick={onLoad}
        className="min-w-0 flex-1 rounded-md px-2 py-2 text-left disabled:opacity-50"
      >
        <span className="flex items-baseline gap-3">
          <SubjectName className="min-w-0 flex-1 truncate font-medium">{name}</SubjectName>
          <span
            title={`Nodes: ${nodeCount}, edges: ${edgeCount}`}
            className="shrink-0 text-ink-faint text-xs"
          >
            {nodeCount}n / {edgeCount}e
          </span>
        </span>
        {description && <span className="block text-ink-faint text-sm">{description}</span>}
      </button>
      <IconButton
        label="Delete template"
        size="small"
        disabled={disabled}
        onClick={onDelete}
        className="opacity-0 focus-visible:opacity-100 group-hover/row:opacity-100"
      >
        <Trash2 />
      </IconButton>
    </SubjectItem>
  );
}

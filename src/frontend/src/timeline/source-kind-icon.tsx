/*
 * Draws a small decorative icon for the kind of a source, with the link icon for kinds the map
 * lacks.
 */
import { BrainCircuit, FileText, Link, type LucideIcon, NotebookText } from 'lucide-react';

const ICONS = new Map<string, LucideIcon>([
  ['memory', BrainCircuit],
  ['document', FileText],
  ['workspace_file', FileText],
  ['notebook_page', NotebookText],
]);

export function SourceKindIcon({ kind }: { kind: string }) {
  const Icon = ICONS.get(kind) ?? Link;
  return <Icon aria-hidden className="size-3 shrink-0" />;
}

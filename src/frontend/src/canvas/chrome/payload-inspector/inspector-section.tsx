import { ChevronRight, type LucideIcon } from 'lucide-react';
import { type ReactNode, useState } from 'react';

type InspectorSectionProps = {
  icon: LucideIcon;
  title: string;
  /** A text colour of the theme. */
  accent: string;
  summary: string;
  children: ReactNode;
};

export function InspectorSection({ icon: Icon, title, accent, summary, children }: InspectorSectionProps) {
  // Payloads are long: what nobody has opened is not drawn.
  const [isExpanded, setIsExpanded] = useState(false);
  return (
    <details
      className="group/section border-line border-b"
      onToggle={({ currentTarget }) => setIsExpanded(currentTarget.open)}
    >
      <summary className="flex cursor-pointer list-none items-center gap-2 px-4 py-2 text-sm hover:bg-raised">
        <ChevronRight className="size-4 text-ink-faint transition-transform group-open/section:rotate-90" />
        <Icon className={`size-4 ${accent}`} />
        <h3 className="font-medium">{title}</h3>
        <span className="ml-auto text-ink-faint text-xs">{summary}</span>
      </summary>
      {isExpanded && <div className="px-4 pt-1 pb-3 text-ink-soft text-sm">{children}</div>}
    </details>
  );
}

import { ChevronDown } from 'lucide-react';
import { type ReactNode, useState } from 'react';

type ServerCardProps = {
  mark: ReactNode;
  title: string;
  badge?: ReactNode;
  brief: ReactNode;
  /** What one does most with it. */
  action?: ReactNode;
  children: ReactNode;
};

/** A server in brief. The rest loads when the card is first opened, and stays as the user left it when it is closed. */
export function ServerCard({ mark, title, badge, brief, action, children }: ServerCardProps) {
  const [wasOpened, setWasOpened] = useState(false);
  return (
    // `relative`: hidden labels are placed freely, and would otherwise make the window itself scroll.
    <details
      className="group relative rounded-lg border border-line bg-panel"
      onToggle={() => setWasOpened(true)}
    >
      <summary className="flex cursor-pointer list-none items-start gap-3 rounded-lg px-5 py-4 [&>svg]:mt-1 [&>svg]:size-4 [&>svg]:shrink-0">
        {mark}
        <div className="min-w-0 flex-1">
          <div className="flex items-center gap-2.5">
            <h2 className="min-w-0 break-words font-semibold text-base">{title}</h2>
            {badge}
          </div>
          <div className="mt-1 flex flex-col gap-0.5 break-words text-ink-faint text-sm">{brief}</div>
        </div>
        {action}
        <ChevronDown className="text-ink-faint transition-transform group-open:rotate-180" />
      </summary>
      {wasOpened && <div className="flex flex-col gap-6 border-line border-t p-5">{children}</div>}
    </details>
  );
}

import { type ReactNode, useState } from 'react';
import { Disclosure } from '#lib/ui/disclosure.js';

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
    <Disclosure
      icon={mark}
      title={title}
      badge={badge}
      brief={brief}
      actions={action}
      onToggle={() => setWasOpened(true)}
    >
      {wasOpened && <div className="flex flex-col gap-6">{children}</div>}
    </Disclosure>
  );
}

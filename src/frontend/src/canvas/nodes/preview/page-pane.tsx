import { classNames } from '#lib/ui/class-names.js';
import { SandboxedHtmlPreview } from './sandboxed-html-preview.js';

type PagePaneProps = {
  html: string;
  nodeId: string;
  title: string;
  /** Takes what the page reports, such as the end of a game. */
  onResult?: (result: unknown) => void;
  className?: string;
};

/** A page as it would look, on white paper within a node. */
export function PagePane({ className, ...preview }: PagePaneProps) {
  return (
    <div
      className={classNames(
        'nodrag nopan nowheel flex flex-auto overflow-hidden bg-white last:rounded-b-lg',
        className,
      )}
    >
      <SandboxedHtmlPreview {...preview} className="w-full" />
    </div>
  );
}

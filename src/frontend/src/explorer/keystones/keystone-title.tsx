import { KEYSTONE_CATEGORIES, type Keystone } from '#shared/memory/keystones.js';

/** Most keystones tell who the user is, which need not be said of each. */
const [PLAIN_CATEGORY] = KEYSTONE_CATEGORIES;

type KeystoneTitleProps = { keystone: Keystone; onEdit: () => void };

/** The text of a keystone, which is edited where it stands. */
export function KeystoneTitle({ keystone: { content, category }, onEdit }: KeystoneTitleProps) {
  return (
    <button
      type="button"
      title="Click to edit"
      tabIndex={-1}
      onClick={onEdit}
      className="w-full cursor-text text-left"
    >
      {/* The blank stands between the two in whichever direction the text runs. */}
      {content}{' '}
      {category && category !== PLAIN_CATEGORY && (
        <span className="mx-1 text-ink-faint text-xs">{category}</span>
      )}
    </button>
  );
}

/** Gives way where the bar has little room, before what can be pressed does. */
export function PaletteNote({ children }: { children: string }) {
  return (
    <p title={children} className="line-clamp-2 w-96 min-w-40 px-2 text-ink-faint text-xs">
      {children}
    </p>
  );
}

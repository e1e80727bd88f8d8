/** Makes an element. Its children are elements or texts, and a text never becomes markup. */
export function element(tag, properties = {}, ...children) {
  const made = Object.assign(document.createElement(tag), properties);
  made.append(...children);
  return made;
}

/** A button that is disabled while it works loses the keyboard; this gives it back unless the user went elsewhere. */
export function restoreFocus(target) {
  if (document.activeElement === document.body) target.focus();
}

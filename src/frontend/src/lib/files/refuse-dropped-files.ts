/** A file that is dropped where nobody takes it would take the place of the page, or open beside it. */
export function refuseDroppedFiles(): void {
  window.addEventListener('dragover', refuse);
  window.addEventListener('drop', refuse);
}

function refuse(event: DragEvent): void {
  const { target, dataTransfer, defaultPrevented } = event;
  if (defaultPrevented || !dataTransfer?.types.includes('Files')) return;
  if (target instanceof Element && target.closest('input[type=file]')) return;
  event.preventDefault();
  dataTransfer.dropEffect = 'none';
}

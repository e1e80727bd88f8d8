import { type Object3D, type PerspectiveCamera, Raycaster, Vector2 } from 'three';

export type Picked = { object: Object3D; instanceId?: number };

type PickerOptions = {
  host: HTMLElement;
  camera: PerspectiveCamera;
  listTargets: () => Object3D[];
  /** Called with what lies under the pointer, or null where nothing does. */
  onHover: (picked: Picked | null) => void;
  /** Called with what was clicked, or null for the empty sky. */
  onClick: (picked: Picked | null) => void;
};

/** A press that moves farther turns the scene. */
const CLICK_TOLERANCE_PX = 5;

/** Finds what lies under the pointer, at most once for each picture. */
export function createPointerPicker({ host, camera, listTargets, onHover, onClick }: PickerOptions) {
  const raycaster = new Raycaster();
  let moved: PointerEvent | null = null;
  let pressed = { x: 0, y: 0 };

  function pick({ clientX, clientY }: MouseEvent): Picked | null {
    const { left, top, width, height } = host.getBoundingClientRect();
    const pointer = new Vector2(((clientX - left) / width) * 2 - 1, 1 - ((clientY - top) / height) * 2);
    raycaster.setFromCamera(pointer, camera);
    return raycaster.intersectObjects(listTargets(), false)[0] ?? null;
  }

  const handleExplorerHover = (event: PointerEvent) => {
    moved = event;
  };
  const handlePress = ({ clientX: x, clientY: y }: PointerEvent) => {
    pressed = { x, y };
  };
  const handleClick = (event: MouseEvent) => {
    const distance = Math.hypot(event.clientX - pressed.x, event.clientY - pressed.y);
    // A label in front has a click of its own.
    if (distance > CLICK_TOLERANCE_PX || !(event.target instanceof HTMLCanvasElement)) return;
    onClick(pick(event));
  };
  const handleLeave = () => {
    moved = null;
    onHover(null);
  };
  host.addEventListener('pointermove', handleExplorerHover);
  host.addEventListener('pointerleave', handleLeave);
  host.addEventListener('pointerdown', handlePress, { capture: true });
  host.addEventListener('click', handleClick);

  return {
    /** Tells whether the pointer has moved. */
    update: (): boolean => {
      if (!moved) return false;
      onHover(pick(moved));
      moved = null;
      return true;
    },
    close: () => {
      host.removeEventListener('pointermove', handleExplorerHover);
      host.removeEventListener('pointerleave', handleLeave);
      host.removeEventListener('pointerdown', handlePress, { capture: true });
      host.removeEventListener('click', handleClick);
    },
  };
}

// Parts of the 3-D kit that a scene can do without until they have arrived. The browser keeps what it has loaded.

export async function loadOrbitControls() {
  return (await import('three/examples/jsm/controls/OrbitControls.js')).OrbitControls;
}

/** Places HTML elements in a scene. */
export async function loadCss2dRenderer() {
  const { CSS2DObject, CSS2DRenderer } = await import('three/examples/jsm/renderers/CSS2DRenderer.js');
  return { CSS2DObject, CSS2DRenderer };
}

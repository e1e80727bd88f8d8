/** Whether windows can open here. On Linux a terminal or a remote login may have no screen. */
export function hasDisplay(): boolean {
  const { env } = process;
  return process.platform !== 'linux' || Boolean(env.DISPLAY || env.WAYLAND_DISPLAY);
}

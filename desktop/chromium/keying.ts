import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { writeFileSync } from 'node:fs';
import path from 'node:path';
import { app } from './app';
import { ask, currentDisplay } from './display';
import { run } from './run';
import { passOnWindowChanges } from './windowChanges';

/** Chromium can't draw a see-through window, so it paints this colour where the page is transparent. */
export const keyColor = { r: 255, g: 0, b: 255, a: 1 };

/**
 * The colour of the top row of pixels in the video's window. The shader below recognises that window by this
 * colour.
 */
export const unkeyedMark = 0x01fe03;

// The more magenta (red and blue without green) a pixel has, the more of the window beneath is shown there.
// The video's own window stays unchanged, because a video can contain any colour.
const keying = `
uniform sampler2D tex;
bool isMark(int row) {
  return distance(texelFetch(tex, ivec2(2, row), 0).rgb, vec3(1.0, 254.0, 3.0) / 255.0) < 0.005;
}
vec4 applyKey(vec4 color) {
  float key = max(0.0, min(color.r, color.b) - color.g);
  if (isMark(0) || isMark(textureSize(tex, 0).y - 1)) key = 0.0;
  return vec4(color.r - key, color.g, color.b - key, 1.0 - key);
}`;

/** For the compositor picom from version 10 on. */
const shader = `#version 330
${keying}
in vec2 texcoord;
vec4 default_post_processing(vec4 color);
vec4 window_shader() {
  return default_post_processing(applyKey(texelFetch(tex, ivec2(texcoord), 0)));
}`;

/** For picom before version 10. */
const oldShader = `#version 130
${keying}
uniform float opacity;
uniform bool invert_color;
void main() {
  gl_FragColor = applyKey(texture2D(tex, gl_TexCoord[0].xy)) * opacity;
}`;

async function prepareShader() {
  const help = await run('picom', ['--help']);
  if (!help?.includes('--window-shader-fg'))
    return { isOld: true, options: ['--glx-fshader-win', oldShader] };
  const file = path.join(app.getPath('userData'), 'keying.glsl');
  writeFileSync(file, shader);
  return { isOld: false, options: ['--window-shader-fg', file] };
}

let compositor: ChildProcess | null = null;
/** Resolves when the previous compositor has ended. A new one can't start earlier. */
let previousEnd: Promise<unknown> = Promise.resolve();

/**
 * Starts a compositor that shows the video through the page. Resolves to false if another program's
 * compositor is already running.
 */
export async function startKeying(): Promise<boolean> {
  const [{ isOld, options }] = await Promise.all([prepareShader(), previousEnd]);
  if (compositor) return true;
  const { client, atoms } = currentDisplay();
  const owner = await ask<number>((done) => client.GetSelectionOwner(atoms._NET_WM_CM_S0, done));
  if (owner) return false;
  const child = spawn(
    'picom',
    ['--config', '/dev/null', '--backend', 'glx', '--force-win-blend', ...options],
    { stdio: 'ignore' },
  );
  compositor = child;
  child.on('error', () => {
    compositor = null;
  });
  if (!isOld) void passOnWindowChanges(once(child, 'exit').catch(() => {}));
  return once(child, 'spawn').then(
    () => true,
    () => false,
  );
}

export function stopKeying() {
  if (!compositor) return;
  previousEnd = once(compositor, 'exit').catch(() => {});
  compositor.kill();
  compositor = null;
}

// Ends the compositor even when the app crashes.
process.once('exit', stopKeying);

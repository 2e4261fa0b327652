import { EventEmitter } from 'node:events';

/** Reports nothing: without Electron, a download that was cut by sleep has to be resumed by hand. */
export const powerMonitor = new EventEmitter();

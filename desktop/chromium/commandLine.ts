/** Returns the value of the switch `--name=value`, or an empty text if the command line doesn't have it. */
export function getSwitchValue(name: string) {
  const prefix = `--${name}=`;
  return process.argv.find((argument) => argument.startsWith(prefix))?.slice(prefix.length) ?? '';
}

const appendedSwitches: string[] = [];

/** Adds a switch for every browser that starts from now on. */
export function appendSwitch(name: string, value: string) {
  appendedSwitches.push(`--${name}=${value}`);
}

export const listAppendedSwitches = (): readonly string[] => appendedSwitches;

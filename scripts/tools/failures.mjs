/**
 * Makes a failure print only its message, and not its place in the code. This is for commands that people
 * type.
 */
export function tellFailuresBriefly() {
  process.on('uncaughtException', (error) => {
    console.error(error instanceof Error ? error.message : error);
    process.exit(1);
  });
}

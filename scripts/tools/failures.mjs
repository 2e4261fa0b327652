/** For commands that people type: a failure prints only its message, and not its place in the code. */
export function tellFailuresBriefly() {
  process.on('uncaughtException', (error) => {
    console.error(error instanceof Error ? error.message : error);
    process.exit(1);
  });
}

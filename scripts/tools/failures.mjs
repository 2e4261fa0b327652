/** For commands that people type: a failure is a sentence, without the place in the code. */
export function tellFailuresBriefly() {
  process.on('uncaughtException', (error) => {
    console.error(error instanceof Error ? error.message : error);
    process.exit(1);
  });
}

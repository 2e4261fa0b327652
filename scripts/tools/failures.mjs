/** Makes an uncaught error print only its message, without the stack trace. */
export function tellFailuresBriefly() {
  process.on('uncaughtException', (error) => {
    console.error(error instanceof Error ? error.message : error);
    process.exit(1);
  });
}

/**
 * Milliseconds for which the user waits for a transaction. The SDK itself waits for over twelve minutes, so the
 * transaction can still succeed afterwards.
 */
export const confirmationTimeout = 90_000;

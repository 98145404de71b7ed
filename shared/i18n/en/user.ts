/**
 * Labels for the account and for its AI tokens in the current period, with a note that the figures
 * may lag behind actual use.
 */
export const user = {
  userInfo: {
    title: 'User Info',
    loginNow: 'Login Now',
    email: 'Email',
    userCenter: 'User Center',
  },
  aiChat: {
    title: 'AI Data',
    description: 'Data statistics may be delayed, for reference only',
    availablePeriod: 'Current Period',
    availableToken: 'Available Token',
    usedToken: 'Used Token',
  },
}

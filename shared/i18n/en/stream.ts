export const stream = {
  autoScrollTip: 'Following along',
}

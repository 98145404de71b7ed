export enum Windows {
  MainWindow = 'MainWindow',
  CaptionWindow = 'CaptionWindow',
  DictationWindow = 'DictationWindow',
  GlobalRealtimeWindow = 'GlobalRealtimeWindow',
}

/** The point of a window that stays in place while it is resized. */
export enum WindowAnchor {
  LeftTop = 'LeftTop',
  RightTop = 'RightTop',
  LeftBottom = 'LeftBottom',
  RightBottom = 'RightBottom',
  CenterTop = 'CenterTop',
  CenterBottom = 'CenterBottom',
  CenterLeft = 'CenterLeft',
  CenterRight = 'CenterRight',
  Center = 'Center',
}

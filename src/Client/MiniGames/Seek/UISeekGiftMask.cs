namespace Client;

/// <summary>Darkens the screen while a gift is shown.</summary>
public sealed class UISeekGiftMask : UIPopWindow;

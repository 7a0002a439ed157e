namespace Client;

/// <summary>Darkens the screen while a gift is being shown.</summary>
public sealed class UISeekGiftMask : UIPopWindow;

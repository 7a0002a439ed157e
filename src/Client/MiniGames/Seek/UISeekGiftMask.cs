namespace Client;

/// <summary>Darkens the game while a gift plays.</summary>
public sealed class UISeekGiftMask : UIPopWindow;

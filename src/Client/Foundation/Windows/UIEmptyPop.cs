namespace Client;

/// <summary>An invisible pop-up window. While it is open, the previous pop-up window is hidden.</summary>
public sealed class UIEmptyPop : UIPopWindow;

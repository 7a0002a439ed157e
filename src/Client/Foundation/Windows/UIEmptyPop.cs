namespace Client;

/// <summary>An invisible pop-up window. While it is open, it hides the pop-up window before it.</summary>
public sealed class UIEmptyPop : UIPopWindow;

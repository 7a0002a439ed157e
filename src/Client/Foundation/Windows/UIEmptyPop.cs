namespace Client;

/// <summary>An invisible window that hides the previous pop-up window while it is open.</summary>
public sealed class UIEmptyPop : UIPopWindow;

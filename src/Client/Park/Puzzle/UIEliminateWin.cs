namespace Client;

/// <summary>A puzzle level is solved.</summary>
public sealed class UIEliminateWin : UIEliminateEnd;

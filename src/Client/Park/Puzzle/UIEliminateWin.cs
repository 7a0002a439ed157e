namespace Client;

/// <summary>Appears when the players have completed a puzzle level.</summary>
public sealed class UIEliminateWin : UIEliminateEnd;

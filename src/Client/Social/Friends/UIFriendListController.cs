namespace Client;

/// <summary>Lets the player pick somebody from a list.</summary>
public sealed class UIFriendListController : UIPopWindow
{
    public sealed class UIFriendArg
    {
        public bool IsMultipleSelect;
        public List<long> PlayerList = [];

        /// <summary>Gets the chosen uids, or none when the window is closed without a choice.</summary>
        public Action<List<long>?>? SelectPlayersDelegate;
    }
}

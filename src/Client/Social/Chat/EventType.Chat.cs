/*
 * Names the events through which chat code tells other code about changes. Senders and listeners
 * are matched by these strings, so two events must not share a value.
 */
namespace Client;

/// <summary>Event names for the chat and private messages.</summary>
public static partial class EventType
{
    public const string IBlackResult = "im_Black_Result";
    public const string IMChatResetRequestHistoryState = "im_chat_reset_request_history_state";
    public const string IMChatSessionInit = "im_chat_session_init";
    public const string IMChatSessionUpdate = "im_chat_session_update";
    public const string IMChatAddNewSession = "im_chat_add_new_session";
    public const string IMChatSessionSelect = "im_chat_session_select";
    public const string IMChatMessageUpdate = "im_chat_message_update";
    public const string IMChatMessageUpdateNoMove = "im_chat_message_update_no_move";
    public const string IMChatMessageHistoryUpdate = "im_chat_message_history_update";
    public const string IMChatRedUpdate = "im_chat_red_update";
    /// <summary>
    /// Sent without the message itself. ChatList reads the newest one from WorldChatDataManager, so
    /// a message must be stored there before this event is sent.
    /// </summary>
    public const string WorldChatAddMessage = "world_chat_add_message";
    public const string WorldChatPanelClose = "world_chat_panel_close";
}

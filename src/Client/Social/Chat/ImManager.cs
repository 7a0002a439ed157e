/*
 * Provides the singleton for private messages, with an Init and an OnClear that do nothing.
 */
namespace Client;

/// <summary>Private messages.</summary>
public sealed partial class ImManager : Singleton<ImManager>, IOnClear
{
    public void Init() { }

    public void OnClear() { }
}

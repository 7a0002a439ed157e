namespace Client;

/// <summary>The loading screen, which covers the change from one scene to another.</summary>
public sealed class ChangeSceneLoadingController : UITopWindow
{
    public SceneObject m_LoadingRectTrans;
    public float m_RotateSpeed = -500;

    protected override void OnFrame() => m_LoadingRectTrans.Spin(m_RotateSpeed);
}

namespace Engine;

/// <summary>A component that arranges the children of its UI rectangle.</summary>
public interface ILayout : IMeasured
{
    void Arrange(UIRect parent);
}
